#pragma once

#include <array>
#include <deque>

#include "hud/ButtonView.h"
#include "hud/Joystick.h"
#include "skills/inventory/InventorySlotType.h"
#include "ui/View.h"

namespace Skelder {

// The last few lines of news, oldest first. The more wait, the faster they go.
class TextScrollerView final : public Component {
public:
  void AddTextToScroll(const std::string& line);

private:
  double WaitInterval() const;
  void Show();
  void WaitForNext();
  std::deque<std::string> _lines;
};

// The screen of a match: what the player touches, and how the match stands.
class GameplayView final : public CanvasView {
public:
  struct Weapon {
    InventorySlotType Slot;
    Ref<WeaponJoystick> Joystick;  // over the button, while the weapon can be aimed
    Ref<ButtonView> Button;
  };

  Ref<SceneObject> Controls;
  Ref<FloatingJoystick> MoveJoystick;
  std::array<Weapon, 3> Weapons{{{InventorySlotType::FirstWeapon, {}, {}},
                                 {InventorySlotType::SecondWeapon, {}, {}},
                                 {InventorySlotType::ThirdWeapon, {}, {}}}};
  Ref<ButtonView> SpecialButton, HealButton, FirstConsumableButton, SecondConsumableButton;
  Ref<Button> Close;

  Ref<Text> PlayersAlive, PlayerKills, MatchTime;
  Ref<Text> Announcement;
  Ref<TextScrollerView> KillFeed;
  Ref<SceneObject> Result;
  Ref<Text> ResultTitle, ResultText;

  // Null for None.
  ButtonView* ButtonOf(InventorySlotType slot) const;

protected:
  void Bind(Elements& elements) override;
  void Bound() override { Result->SetActive(false); }
};

}  // namespace Skelder
