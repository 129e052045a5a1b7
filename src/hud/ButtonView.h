#pragma once

#include "engine/Tween.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"

namespace Skelder {

// What a button shows for its slot.
struct ButtonLook {
  std::string Picture;  // the skill's picture, or that of an empty slot
  bool IsHeld = false;
  Color Outline;
  float CooldownLeft = 0;  // 1 when the cooldown begins, 0 when the skill is ready
  int Count = 0;           // 0 isn't shown
  bool IsUnique = false;
  bool CanChange = false;  // the skill can be exchanged for the item that the player stands on
  bool operator==(const ButtonLook&) const = default;
};

// The button of a weapon, the special, a consumable or the potions. The parts "Outline", "Cooldown", "Count",
// "Unique", "Change", and "Empty" for an empty slot are optional in its template.
class ButtonView final : public Control, public IPointerClick {
public:
  Signal<> OnClicked, OnDown, OnUp;
  // Raised when the button is released, with the seconds for which it was held; only if the skill was ready
  // at the beginning
  Signal<float> OnChargedPress;
  Signal<> OnChange;

  // Does nothing if `look` hasn't changed.
  void Show(const ButtonLook& look);
  // The button that exchanges the skill for the item that the player stands on, or null.
  Button* ChangeButton() const { return _changeButton.Get(); }
  // Shows that the press was refused.
  void Shake();

  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnPointerClick(const PointerEvent&) override;

  // If true, "Cooldown" fills until the skill is ready. Otherwise it shrinks.
  bool FillsUp = false;
  float EmptyOpacity = 0.3f;  // of the picture in an empty slot
  static constexpr auto Fields =
      FieldList(Field("FillsUp", &ButtonView::FillsUp), Field("EmptyOpacity", &ButtonView::EmptyOpacity));

protected:
  void ValuesSet() override;

private:
  void ShowChange(bool isShown);

  Ref<Image> Picture, Outline, Cooldown;
  Ref<Text> Count;
  Ref<SceneObject> Unique, Change, Empty;
  Ref<Button> _changeButton;
  ButtonLook _look;
  bool _isCharged = false;
  double _pressedAt = 0;
  std::optional<float> _home;  // the position before a shake
  Sequence _shake;
  Tween _changing;
};

}  // namespace Skelder
