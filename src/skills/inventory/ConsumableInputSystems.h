#pragma once

#include "input/GameInputSystem.h"
#include "input/GameInputs.h"
#include "skills/SkillTypes.h"

// A player drinks a potion or uses a consumable. The input is judged again when it is due: of two quick
// presses only the first counts, and the dead and the downed use nothing.
namespace Skelder {

class ConsumableGameInputSystem : public GameInputSystemFor<ConsumableGameInput> {
public:
  ConsumableGameInputSystem(SceneObject& player, const ConsumableGameInput& input);
  bool PreValidate(NetworkErrorType& error) override;
  bool Validate(NetworkErrorType& error) override;

protected:
  void ExecutePosNotify() override;

  const SkillSubCategory _kind;  // when the slot is empty already, observers still hear what was used
};

// A shield over the health.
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
