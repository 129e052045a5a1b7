#pragma once

#include "engine/Tween.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"

namespace Skelder {

// What the button of a slot shows.
struct ButtonLook {
  std::string Picture;  // of the skill, or of the empty slot
  bool IsHeld = false;
  Color Outline;
  float CooldownLeft = 0;  // 1 when it begins, 0 when the skill is ready
  int Count = 0;           // shown from 1 on
  bool IsUnique = false;
  bool CanChange = false;  // for the item that the player stands on
  bool operator==(const ButtonLook&) const = default;
};

// The button of a weapon, the special, a consumable or the potions. Its template decides which parts it has:
// "Outline", "Cooldown", "Count", "Unique" and "Change" may be missing.
class ButtonView final : public Control, public IPointerClick {
public:
  Signal<> OnClicked, OnDown, OnUp;
  Signal<float> OnChargedPress;  // let go after so many seconds; only when it was ready as it went down
  Signal<> OnChange;

  // Touches nothing when it is the same as before.
  void Show(const ButtonLook& look);
  // Asks for the item that the player stands on; none where nothing can be changed.
  Button* ChangeButton() const { return Change ? Change->Get<Button>() : nullptr; }
  // The answer to a press that can't be obeyed
  void Shake();

  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnPointerClick(const PointerEvent&) override;

protected:
  void ValuesSet() override;

private:
  void ShowChange(bool isShown);

  Ref<Image> Picture, Outline, Cooldown;
  Ref<Text> Count;
  Ref<SceneObject> Unique, Change;
  ButtonLook _look;
  bool _isCharged = false;
  double _pressedAt = 0;
  std::optional<float> _home;  // where a shake leaves it
  Sequence _shake;
  Tween _changing;
};

}  // namespace Skelder
