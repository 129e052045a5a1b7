#pragma once

#include "characters/MainPlayerHolder.h"
#include "hud/GameplayView.h"

namespace Skelder {

// Connects the buttons and joysticks of a match to the inventory and the inputs of the main player. The view
// must take no input once this object is gone.
class MatchControls {
public:
  MatchControls(GameplayView& view, MainPlayerHolder& player);

  // In each step of the match in which the player can act
  void Step();

private:
  using Slot = InventorySlotType;

  void AimWeapon(const GameplayView::Weapon& weapon);
  void ReleaseWeapon(Slot slot, Vec2 direction, bool isCanceled);
  void TapWeapon(Slot slot);
  void StopAiming(Slot slot, Vec2 direction, bool isCanceled);
  void PressSpecial();
  void StartMoving();
  void UsePotion();
  void UseConsumable(Slot slot);
  void Refuse(Slot slot, const std::string& message = "");
  // Or else the first weapon
  Slot WeaponInHand() const;
  Vec2 PointWithMouse(Slot slot) const;

  Ref<GameplayView> _view;
  MainPlayerHolder& _player;
  Connection _refusals;
};

}  // namespace Skelder
