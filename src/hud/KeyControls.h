#pragma once

#include <functional>

#include "hud/GameplayView.h"

namespace Skelder {

// Lets keys drive the controls of the match screen as fingers do, and writes on each control its key. Like a
// finger, a key finds no control that is hidden or covered.
class KeyControls final : public Component, public IFrameObserver {
public:
  // Where the mouse points from the player, in ranges of the weapon; nowhere when it is on the player.
  std::function<Vec2(InventorySlotType)> Aim;
  void OnFrame() override;

protected:
  void Awake() override;

private:
  void Walk(const WindowInput& input);
  void UseWeapon(const WindowInput& input, Key key, const GameplayView::Weapon& weapon);
  void Press(const WindowInput& input, Key key, ButtonView& button);
  // Takes the item that the player stands on, for the first thing that it could replace.
  void Change(const WindowInput& input);
  bool IsReachable(const Component& control) const;

  GameplayView* _view = nullptr;
};

}  // namespace Skelder
