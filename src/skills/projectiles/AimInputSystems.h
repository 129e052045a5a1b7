#pragma once

#include "input/GameInputSystem.h"
#include "input/GameInputs.h"
#include "skills/Aim.h"

// A player aims while it holds a weapon's button. Most weapons only show the aim. With a sniper, the player
// also stands still, and its aim gets better. A machine gun starts to fire when the button is released.
namespace Skelder {

template <class Input>
class AimSystem : public GameInputSystemFor<Input> {
public:
  using GameInputSystemFor<Input>::GameInputSystemFor;

protected:
  // Returns null for an empty slot, and for a knocked-down player, so that an aim that arrives late has no
  // effect.
  const SkillProfile* Skill() const;
  bool IsOwnPlayer() const { return this->template Get<NetworkIdentity>()->IsLocalPlayer(); }
  // Turns the weapon for all who see the player.
  void PointWeapon(const SkillProfile& skill, Vec2 direction);
  void ShowHint(const SkillProfile& skill, const SkillHintProperties& properties);
};

class AimGameInputSystem final : public AimSystem<AimGameInput> {
public:
  using AimSystem::AimSystem;

protected:
  void ExecutePosNotify() override;
};

class AimHideGameInputSystem final : public GameInputSystemFor<AimHideGameInput> {
public:
  AimHideGameInputSystem(SceneObject& player, const AimHideGameInput& input);

protected:
  void ExecutePosNotify() override;
};

class AimDynamicGameInputSystem final : public AimSystem<AimDynamicGameInput> {
public:
  using AimSystem::AimSystem;
  bool PreValidate(NetworkErrorType& error) override;

protected:
  void ExecuteLogic() override;
  void ExecutePosNotify() override;
};

class AimHideDynamicGameInputSystem final : public AimSystem<AimHideDynamicGameInput> {
public:
  AimHideDynamicGameInputSystem(SceneObject& player, const AimHideDynamicGameInput& input);

protected:
  void ExecuteLogic() override;
  void ExecutePosNotify() override;
};

class AimShootGameInputSystem final : public AimSystem<AimShootGameInput> {
public:
  using AimSystem::AimSystem;
  bool PreValidate(NetworkErrorType& error) override;

protected:
  void ExecutePosNotify() override;
};

class AimShootCancelGameInputSystem final : public AimSystem<AimShootCancelGameInput> {
public:
  AimShootCancelGameInputSystem(SceneObject& player, const AimShootCancelGameInput& input);
  bool PreValidate(NetworkErrorType& error) override;
  void PreExecute() override;

protected:
  void ExecuteLogic() override;
  void ExecutePosNotify() override;
};

}  // namespace Skelder
