#pragma once

#include "input/GameInputSystem.h"
#include "input/GameInputs.h"
#include "skills/SkillTypes.h"

// A player drinks a potion or uses a consumable. The input is checked again when it is due, so of two quick
// taps only the first counts, and a player who has been knocked down meanwhile uses nothing.
namespace Skelder {

class ConsumableGameInputSystem : public GameInputSystemFor<ConsumableGameInput> {
public:
  ConsumableGameInputSystem(SceneObject& player, const ConsumableGameInput& input);
  bool PreValidate(NetworkErrorType& error) override;
  bool Validate(NetworkErrorType& error) override;

protected:
  void ExecutePosNotify() override;

  const SkillSubCategory _kind;  // tells observers what was used, even if the slot is empty by then
};

// Gives the player a shield.
class BulletProofGameInputSystem final : public ConsumableGameInputSystem {
public:
  using ConsumableGameInputSystem::ConsumableGameInputSystem;
  bool PreValidate(NetworkErrorType& error) override;

protected:
  void ExecuteLogic() override;
};

class HealGameInputSystem final : public GameInputSystemFor<HealGameInput> {
public:
  using GameInputSystemFor::GameInputSystemFor;
  bool PreValidate(NetworkErrorType& error) override;
  bool Validate(NetworkErrorType& error) override;

protected:
  void ExecuteLogic() override;
};

}  // namespace Skelder
