#pragma once

#include <functional>
#include <optional>

#include "hud/GameplayView.h"

namespace Skelder {

// Lets keys drive the controls of the match screen as fingers do, and writes on each control its key. Like a
// finger, a key finds no control that is hidden or covered.
class KeyControls final : public Component, public IFrameObserver {
public:
  // Where the mouse points from the player, in ranges of the weapon; nowhere when it is on the player.
  std::function<Vec2(InventorySlotType)> Aim;
  // The weapon in hand, or else the first one
  std::function<InventorySlotType()> InHand;
  bool IsShootingWithMouse() const { return _mouseWeapon.has_value(); }
  void OnFrame() override;

protected:
  void Awake() override;

private:
  void Walk(const WindowInput& input);
  void HoldMouse(const WindowInput& input);
  // Whether the mouse shoots from there: on the ground, and around the disc of the stick that walks.
  bool IsFree(Vec2 place) const;
  void UseWeapon(const WindowInput& input, Key key, const GameplayView::Weapon& weapon);
  void Press(const WindowInput& input, Key key, ButtonView& button);
  // Takes the item that the player stands on, for the first thing that it could replace.
  void Change(const WindowInput& input);
  bool IsReachable(const Component& control) const;

  GameplayView* _view = nullptr;
  std::optional<InventorySlotType> _mouseWeapon;  // which the mouse button holds
  bool _isMouseLifted = false;
};

}  // namespace Skelder
