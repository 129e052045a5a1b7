#pragma once

#include "input/GameInputSystem.h"
#include "input/GameInputs.h"
#include "skills/SkillProfile.h"

namespace Skelder {

// Uses the special in the player's slot.
class SpecialGameInputSystem : public GameInputSystemFor<SpecialGameInput> {
public:
  SpecialGameInputSystem(SceneObject& player, const SpecialGameInput& input)
      : GameInputSystemFor(player, input) {
    ExecutionTick = input.InputTick;
  }
  bool PreValidate(NetworkErrorType& error) override;
  void PreExecute() override;
  bool Validate(NetworkErrorType& error) override;

protected:
  void ExecuteLogic() final;
  virtual void Act(const SkillProfile& skill) = 0;
  void StartSpecial(const char* name, float seconds) const;
};

class DashSpecialGameInputSystem final : public SpecialGameInputSystem {
public:
  using SpecialGameInputSystem::SpecialGameInputSystem;

protected:
  void Act(const SkillProfile& skill) override;
  void ExecutePreNotify() override { StartSpecial("Dash", 0.2f); }
};

class DoubleDashSpecialGameInputSystem final : public SpecialGameInputSystem {
public:
  using SpecialGameInputSystem::SpecialGameInputSystem;

protected:
  void Act(const SkillProfile& skill) override;
  void ExecutePreNotify() override { StartSpecial("DoubleDash", 0.2f); }
};

// Puts an egg at the player's feet.
class EggLandmineSpecialGameInputSystem final : public SpecialGameInputSystem {
public:
  using SpecialGameInputSystem::SpecialGameInputSystem;

protected:
  void Act(const SkillProfile& skill) override;
};

// Starts the special that its player has as a component.
class LastingSpecialGameInputSystem : public SpecialGameInputSystem {
public:
  using SpecialGameInputSystem::SpecialGameInputSystem;
  bool PreValidate(NetworkErrorType& error) override;
  void PreExecute() override;

protected:
  void Act(const SkillProfile& skill) override;
};

// The player presses the button of a charged dash. The cooldown only begins with the dash.
class ChargedDashSpecialGameInputSystem final : public LastingSpecialGameInputSystem {
public:
  using LastingSpecialGameInputSystem::LastingSpecialGameInputSystem;
  void PreExecute() override {}
};

// The player releases the button. Don't check whether it was pressed, because the server's answer to that may
// still be on its way.
class ChargedDashReleaseGameInputSystem final : public SpecialGameInputSystem {
public:
  ChargedDashReleaseGameInputSystem(SceneObject& player, const SpecialUpGameInput& input)
      : SpecialGameInputSystem(player, input), _held(input.DeltaTick) {}
  bool PreValidate(NetworkErrorType&) override { return true; }
  void PreExecute() override {}

protected:
  void Act(const SkillProfile& skill) override;

private:
  const Ticks _held;
};

class CancelSpecialGameInputSystem final : public GameInputSystemFor<CancelSkillGameInput> {
public:
  using GameInputSystemFor::GameInputSystemFor;
  bool PreValidate(NetworkErrorType& error) override;

protected:
  void ExecuteLogic() override;
};

}  // namespace Skelder
