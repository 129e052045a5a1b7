/*
 * Styles the game's buttons and handles their clicks. A button looks up its type in a palette,
 * lays its own overrides over the result, and Reset applies that to the label and icon before
 * Paint colours and scales the background of the particular family. Bind must have found the
 * elements before Bound connects the click and calls Reset for the first time. The game mode and
 * wrapper buttons at the end add behaviour to existing buttons.
 */
#include "ui/Buttons.h"

#include <algorithm>
#include <charconv>

#include "presentation/sound/SoundsManager.h"
#include "ui/LocalizedText.h"

namespace Skelder {

namespace {
// NoColor stands for "not set", so an override can't replace a colour with NoColor.
void LayOver(Color& color, Color over) {
  if (over != NoColor) color = over;
}

// Overrides can switch a shadow, an icon or a shine on, but not off: if the palette shows an icon
// and the override has ShowIcon false, the icon stays. A shadow without a colour or an icon
// without a name is ignored.
void LayOver(ButtonAttributes& merged, const ButtonAttributes& priority) {
  LayOver(merged.Background, priority.Background);
  LayOver(merged.TextColor, priority.TextColor);
  if (priority.ShowShadow && priority.ShadowColor != NoColor) {
    merged.ShowShadow = true;
    merged.ShadowColor = priority.ShadowColor;
  }
  if (priority.ShowIcon && !priority.Icon.empty()) {
    merged.ShowIcon = true;
    merged.Icon = priority.Icon;
  }
  if (priority.ShowShine) {
    merged.ShowShine = true;
    merged.LeftShineColor = priority.LeftShineColor;
  }
}

// True for a whole number with 32 bits. It may have a sign, and blanks around it.
bool IsWholeNumber(std::string_view text) {
  auto isBlank = [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); };
  while (!text.empty() && isBlank(text.front())) text.remove_prefix(1);
  while (!text.empty() && isBlank(text.back())) text.remove_suffix(1);
  // from_chars accepts a minus sign but no plus sign. So " +12 " counts as a number, "12a" doesn't
  // because reading stops before the end, and "3000000000" doesn't because it exceeds 32 bits.
  if (text.starts_with('+')) text.remove_prefix(1);
  int32_t value = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  return !text.empty() && error == std::errc() && end == text.data() + text.size();
}

void Tint(const std::vector<Ref<Image>>& images, Color color) {
  for (const Ref<Image>& image : images) image->Color = color;
}
}  // namespace

GlobalButtonAttributes GlobalButtonAttributes::Override(const GlobalButtonAttributes& priority) const {
  GlobalButtonAttributes merged = *this;
  LayOver(merged, priority);
  LayOver(merged.BevelHorizontal, priority.BevelHorizontal);
  LayOver(merged.BevelVertical, priority.BevelVertical);
  // Tied to the same flag as the left colour, so both halves of the shine come from one source.
  if (priority.ShowShine) merged.RightShineColor = priority.RightShineColor;
  return merged;
}

PrimaryButtonAttributes PrimaryButtonAttributes::Override(const PrimaryButtonAttributes& priority) const {
  PrimaryButtonAttributes merged = *this;
  LayOver(merged, priority);
  LayOver(merged.BackgroundInner, priority.BackgroundInner);
  LayOver(merged.BevelTop, priority.BevelTop);
  LayOver(merged.BevelBottom, priority.BevelBottom);
  return merged;
}

// Both families

template <class Palette>
void StyledButton<Palette>::Bind(Elements& elements) {
  elements.Find("Text", _label);
  elements.Find("Icon", _icon);
}

template <class Palette>
void StyledButton<Palette>::Bound() {
  if (!_colorPalette) throw ContentError(GetObject().Name + ": expected a Palette for its button");
  GetObject().GetOrAdd<Button>().OnClick.ConnectForever([this] { OnButtonClicked(); });
  // Scales the template's values in place, so it mustn't move to Reset, which can run repeatedly:
  // with a scale of 0.5, a size of 40 would become 20, then 10.
  _label->Size *= _textScale;
  if (auto* outline = _label->Get<OutlineEffect>()) outline->Width *= _textScale;
  if (auto* shadow = _label->Get<Shadow>()) shadow->Distance = shadow->Distance * _textScale;
  Reset();
}

template <class Palette>
void StyledButton<Palette>::Reset() {
  auto* rect = Get<RectTransform>();
  if (!rect || !_label) return;
  constexpr float NoSize = 1e-6f;
  _size = rect->Size();
  // A button without a size can't be painted yet, because Paint divides by values derived from it.
  // The button keeps its look until a Reset finds a real size.
  if (std::abs(_size.x) < NoSize || std::abs(_size.y) < NoSize) return;

  Attributes attributes = _colorPalette->Colors.At(_type).Override(_overrideAttributes);
  Get<Button>()->Interactable = _interactable;
  _icon->GetObject().SetActive(attributes.ShowIcon && !attributes.Icon.empty());
  _icon->Sprite = attributes.Icon;
  _label->Color = attributes.TextColor;
  _label->Value = _text;
  auto& words = _label->GetObject().GetOrAdd<LocalizedText>();
  // A whole number is shown as it is and not looked up as the key of a text.
  words.key = IsWholeNumber(_text) ? "" : _text;
  words.UpdateTextContent();
  if (auto* shadow = _label->Get<Shadow>()) {
    shadow->SetEnabled(attributes.ShowShadow);
    shadow->Color = attributes.ShadowColor;
  }
  // The outline follows the shadow's settings, as the attributes have none for it.
  if (auto* outline = _label->Get<OutlineEffect>()) {
    outline->SetEnabled(attributes.ShowShadow);
    outline->Color = attributes.ShadowColor;
  }
  Paint(attributes, _size);
}

// The member templates are defined in this source file, so each palette type in use must be
// instantiated here. Another palette needs its own line.
template class StyledButton<GlobalButtonAttributesObject>;
template class StyledButton<PrimaryButtonAttributesObject>;

// Each for itself

void GlobalButton::Bind(Elements& elements) {
  StyledButton::Bind(elements);
  elements.Find("BackgroundPanel", _backgroundPanel);
  elements.FindAll("Background", _background);
  elements.FindAll("BackgroundHorizontal", _backgroundHorizontal);
  elements.FindAll("BackgroundVertical", _backgroundVertical);
  elements.Find("TextPanel", _textPanel);
  elements.Find("Shine", _shineObj);
  elements.Find("LeftShine", _leftShine);
  elements.Find("RightShine", _rightShine);
}

void GlobalButton::SetIcon(std::string icon) {
  // The flag is needed as well, because an icon without it is ignored when the attributes are
  // merged.
  _overrideAttributes.ShowIcon = true;
  Change(_overrideAttributes.Icon, std::move(icon));
}

void GlobalButton::Paint(const GlobalButtonAttributes& attributes, Vec2 size) {
  // The panels keep their proportions in height and are stretched in width.
  float factor = size.y / _backgroundPanel->Size().y;
  _backgroundPanel->GetObject().SetLocalScale({factor, BackgroundInverted() ? -factor : factor, factor});
  // Dividing by the factor cancels the scale. If the panel is 100 high and the button 200 by 50,
  // the factor is 0.5 and the width 400, which appears as 200.
  _backgroundPanel->SetWidth(size.x / factor);
  // Never flipped, unlike the background, so the text stays upright on an inverted button.
  _textPanel->GetObject().SetLocalScale({factor, factor, factor});
  _textPanel->SetSize(size / factor);
  Tint(_background, attributes.Background);
  Tint(_backgroundHorizontal, attributes.BevelHorizontal);
  Tint(_backgroundVertical, attributes.BevelVertical);
  _shineObj->SetActive(attributes.ShowShine);
  _leftShine->Color = attributes.LeftShineColor;
  _rightShine->Color = attributes.RightShineColor;
}

void PrimaryButton::Bind(Elements& elements) {
  StyledButton::Bind(elements);
  elements.Find("BackgroundPanel", _backgroundPanel);
  elements.FindAll("BackgroundBase", _backgroundBase);
  elements.FindAll("BackgroundInner", _backgroundInner);
  elements.FindAll("BackgroundTop", _backgroundTop);
  elements.FindAll("BackgroundBottom", _backgroundBottom);
  elements.FindIfAny("Shine", _shine);
}

void PrimaryButton::Paint(const PrimaryButtonAttributes& attributes, Vec2 size) {
  bool inverted = BackgroundInverted();
  Vec2 scale{std::abs(size.x / _backgroundPanel->Size().x), std::abs(size.y / _backgroundPanel->Size().y)};
  // Negating both axes turns the panel by half a turn. The bevel colours are swapped below, so
  // each still appears on its usual side, while the base and inner colours really trade places.
  if (inverted) scale = scale * -1;
  _backgroundPanel->GetObject().SetLocalScale({scale.x, scale.y, 1});
  Tint(_backgroundBase, inverted ? attributes.BackgroundInner : attributes.Background);
  Tint(_backgroundInner, inverted ? attributes.Background : attributes.BackgroundInner);
  Tint(_backgroundTop, inverted ? attributes.BevelBottom : attributes.BevelTop);
  Tint(_backgroundBottom, inverted ? attributes.BevelTop : attributes.BevelBottom);
  // The shine is optional in the template, and nothing but its settings follows.
  if (!_shine) return;
  _shine->foreground = attributes.LeftShineColor;
  _shine->SetEnabled(attributes.ShowShine);
  _shine->RefreshSettings();
}

// Others

void GameModeButton::Bind(Elements& elements) {
  // The button may be an element of its own or sit on this same object. The last Find runs if
  // neither exists, and unlike FindIfAny it doesn't treat the element as optional.
  elements.FindIfAny("Button", _button);
  if (!_button) _button = Get<PrimaryButton>();
  if (!_button) elements.Find("Button", _button);
  elements.FindAll("PlayerIcon", _icons);
}
void GameModeButton::Bound() {
  _button->OnClick().ConnectForever([this] {
    // Calls a copy, so the handler may replace ButtonClick or destroy this object while it runs.
    // An empty handler is skipped.
    if (auto click = ButtonClick) click();
  });
}

void GameModeButton::SetGameMode(GameMode gameMode) {
  std::string key = "main_menu_game_mode_" + std::string(NameOf(gameMode));
  // Lowers only the letters A to Z, so the key doesn't depend on the device's language.
  std::transform(key.begin(), key.end(), key.begin(),
                 [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; });
  _button->SetText(std::move(key));
  // Shows as many icons as a team has players: for two players and three icons, the first two.
  for (size_t i = 0; i < _icons.size(); i++)
    _icons[i]->GetObject().SetActive(static_cast<int>(i) < NumberOfPlayersPerTeam(gameMode));
}

void WrapperButton::Click() {
  if (!Reacts()) return;
  World& world = GetWorld();
  // What is needed after the click is copied first, since the click may destroy this button. After
  // it, only these locals may be used.
  Ref<SceneObject> object = &GetObject();
  SoundEvent sound = soundOnClick;
  Button::Click();
  if (object) {
    SoundEvents::Play(sound, *object);
    return;
  }
  // The click may have closed the button's screen. The sound needs an object that lives longer.
  SceneObject& place = world.Create("Click");
  SoundEvents::Play(sound, place);
  world.Destroy(&place);
}

}  // namespace Skelder
