#include "hud/ButtonView.h"

#include "engine/World.h"

namespace Skelder {

void ButtonView::ValuesSet() {
  Elements elements(GetObject());
  elements.Find("Picture", Picture);
  elements.FindIfAny("Outline", Outline);
  elements.FindIfAny("Cooldown", Cooldown);
  elements.FindIfAny("Count", Count);
  elements.FindIfAny("Unique", Unique);
  elements.FindIfAny("Change", Change);
  if (Change) elements.Find("Change", _changeButton);
  elements.FindIfAny("Empty", Empty);
  elements.Finish("ButtonView");
  if (Change) {
    Change->SetActive(false);
    _changeButton->OnClick.ConnectForever([this] { OnChange(); });
  }
  _look.Count = -1;  // differs from any real look, so that the first Show changes everything
  Show({});
}

void ButtonView::Show(const ButtonLook& look) {
  if (look == _look) return;
  const bool changes = look.CanChange != _look.CanChange;
  _look = look;
  const bool isHeld = look.IsHeld;
  Picture->GetObject().SetActive(!look.Picture.empty());
  Picture->Sprite = look.Picture;
  Picture->Color.a = isHeld ? 1 : EmptyOpacity;
  if (Empty) Empty->SetActive(!isHeld);
  if (Outline) Outline->Color = look.Outline;
  if (Cooldown) Cooldown->FillAmount = !isHeld ? 0 : FillsUp ? 1 - look.CooldownLeft : look.CooldownLeft;
  if (Count) {
    Count->GetObject().SetActive(look.Count > 0);
    Count->Value = "x" + std::to_string(look.Count);
  }
  if (Unique) Unique->SetActive(isHeld && look.IsUnique);
  if (Change && changes) ShowChange(look.CanChange);
}

void ButtonView::ShowChange(bool isShown) {
  constexpr double seconds = 0.25;
  constexpr double doubleClick = 0.4;  // the second click must not shoot at what is behind the button
  _changing.Kill();
  _changeButton->Interactable = isShown;
  if (isShown) {
    Change->SetActive(true);
    Change->SetLocalScale({0, 0, 1});
    _changing = ScaleTo(*Change, {1, 1, 1}, seconds).SetEase(Ease::OutBack);
  } else {
    _changing = ScaleTo(*Change, {0, 0, 1}, seconds).SetDelay(doubleClick).OnComplete([this] {
      Change->SetActive(false);
    });
  }
}

void ButtonView::Shake() {
  constexpr float distance = 15;
  auto* rect = Get<RectTransform>();
  _shake.Kill();
  if (!_home) _home = rect->AnchoredPosition().x;
  auto to = [&](float x, double seconds) {
    return TweenTo<float>(
        GetObject(), [rect] { return rect->AnchoredPosition().x; },
        [rect](float at) {
          rect->SetAnchoredPosition({at, rect->AnchoredPosition().y});
        },
        x, seconds);
  };
  _shake = NewSequence(GetObject());
  _shake.Append(to(*_home - distance, 0.05)).Append(to(*_home + distance, 0.1)).Append(to(*_home, 0.05));
}

void ButtonView::OnPointerDown(const PointerEvent& event) {
  Control::OnPointerDown(event);
  if (!IsPressed()) return;
  _isCharged = _look.IsHeld && _look.CooldownLeft <= 0;
  _pressedAt = GetWorld().Time.GameSeconds;
  OnDown();
}

void ButtonView::OnPointerUp(const PointerEvent& event) {
  const bool wasPressed = IsPressed();
  Control::OnPointerUp(event);
  if (!wasPressed) return;
  if (std::exchange(_isCharged, false))
    OnChargedPress(static_cast<float>(GetWorld().Time.GameSeconds - _pressedAt));
  OnUp();
}

void ButtonView::OnPointerClick(const PointerEvent&) {
  if (Reacts()) OnClicked();
}

}  // namespace Skelder
