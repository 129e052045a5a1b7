#pragma once

#include <functional>
#include <optional>

#include "characters/MainPlayerHolder.h"
#include "hud/GameplayView.h"

namespace Skelder {

// Connects the buttons and sticks of the match screen with the main player's inventory and inputs. The view
// must not receive touches after this object is destroyed.
class MatchControls {
public:
  MatchControls(GameplayView& view, MainPlayerHolder& player);

  // Must be called on each step on which the player can act.
  void Step();

  std::function<void(const std::string& message)> ShowMessage;  // receives the key of a text

private:
  using Slot = InventorySlotType;

  void AimWeapon(const GameplayView::Weapon& weapon);
  void ReleaseWeapon(Slot slot, Vec2 direction, bool isCanceled);
  void TapWeapon(Slot slot);
  // The shot leaves when its weapon is ready, `toAim` later.
  void ShootEarly(Slot slot, Vec2 direction, Ticks toAim);
  // While an early shot waits, the player can't use anything else.
  void LockOthers(Slot slot, Ticks ticks);
  void StopAiming(Slot slot, Vec2 direction, bool isCanceled);
  void PressSpecial();
  void StartMoving();
  void UsePotion();
  void UseConsumable(Slot slot);
  // Shakes the slot's button, and shows the text with this key. Without one, the button itself shows why it
  // can't be used, except in the water.
  void Refuse(Slot slot, const std::string& message = "");
  // Shakes the button of an empty slot, and shows a short message.
  void RefuseEmpty(Slot slot, const std::string& message);
  // Returns the first weapon if the player's hands are empty.
  Slot LastUsedWeapon() const;
  Vec2 PointWithMouse(Slot slot) const;
  // Whether the player sees this and can damage it.
  bool IsTarget(const SceneObject& other) const;
  // Returns the place of the target that hides this ground from the camera.
  std::optional<Vec2> TargetThatHides(Vec3 ground, Vec3 toCamera) const;

  Ref<GameplayView> _view;
  MainPlayerHolder& _player;
  Connection _refusals;
  std::string _message;   // about an empty slot
  double _readUntil = 0;  // in seconds, when it disappears
};

}  // namespace Skelder
