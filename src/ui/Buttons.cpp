#include "ui/Buttons.h"

#include <algorithm>
#include <charconv>

#include "presentation/sound/SoundsManager.h"
#include "ui/LocalizedText.h"

namespace Skelder {

namespace {
constexpr float NoSize = 1e-6f;

template <class T>
void OverrideShared(T& merged, const T& priority) {
  auto lay = [](Color& color, Color over) {
    if (over != NoColor) color = over;
  };
  lay(merged.Background, priority.Background);
  lay(merged.TextColor, priority.TextColor);
  if (priority.ShowShadow && priority.ShadowColor != NoColor) {
    merged.ShowShadow = true;
    merged.ShadowColor = priority.ShadowColor;
  }
  if (priority.ShowIcon && !priority.Icon.empty()) {
    merged.ShowIcon = true;
    merged.Icon = priority.Icon;
  }
}

// A whole number of 32 bits, perhaps with a sign and blanks around it.
bool IsWholeNumber(std::string_view text) {
  auto isBlank = [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); };
  while (!text.empty() && isBlank(text.front())) text.remove_prefix(1);
  while (!text.empty() && isBlank(text.back())) text.remove_suffix(1);
  if (text.starts_with('+')) text.remove_prefix(1);
  int32_t value = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  return !text.empty() && error == std::errc() && end == text.data() + text.size();
}

void Paint(const std::vector<Ref<Image>>& images, Color color) {
  for (const Ref<Image>& image : images) image->Color = color;
}

void ShowLabel(Text& label, const std::string& message, Color color, bool showShadow, Color shadowColor) {
  label.Color = color;
  label.Value = IsWholeNumber(message) ? message : Localized(label.GetWorld(), message);
  if (auto* shadow = label.Get<Shadow>()) {
    shadow->SetEnabled(showShadow);
    shadow->Color = shadowColor;
  }
  if (auto* outline = label.Get<OutlineEffect>()) {
    outline->SetEnabled(showShadow);
    outline->Color = shadowColor;
  }
}

void ShowIcon(Image& icon, bool show, const std::string& sprite) {
  icon.GetObject().SetActive(show && !sprite.empty());
  icon.Sprite = sprite;
}

template <class T>
void NeedPalette(const BoundComponent& button, const Asset<T>& palette) {
  if (!palette) throw ContentError(button.GetObject().Name + ": expected a Palette for its button");
}
}  // namespace

GlobalButtonAttributes GlobalButtonAttributes::Override(const GlobalButtonAttributes& priority) const {
  GlobalButtonAttributes merged = *this;
  OverrideShared(merged, priority);
  if (priority.BevelHorizontal != NoColor) merged.BevelHorizontal = priority.BevelHorizontal;
  if (priority.BevelVertical != NoColor) merged.BevelVertical = priority.BevelVertical;
  if (priority.ShowShine) {
    merged.ShowShine = true;
    merged.LeftShineColor = priority.LeftShineColor;
    merged.RightShineColor = priority.RightShineColor;
  }
  return merged;
}

PrimaryButtonAttributes PrimaryButtonAttributes::Override(const PrimaryButtonAttributes& priority) const {
  PrimaryButtonAttributes merged = *this;
  OverrideShared(merged, priority);
  if (priority.BackgroundInner != NoColor) merged.BackgroundInner = priority.BackgroundInner;
  if (priority.BevelTop != NoColor) merged.BevelTop = priority.BevelTop;
  if (priority.BevelBottom != NoColor) merged.BevelBottom = priority.BevelBottom;
  if (priority.ShowShine) {
    merged.ShowShine = true;
    merged.LeftShineColor = priority.LeftShineColor;
  }
  return merged;
}

// Global button

void GlobalButton::Bind(Elements& elements) {
  elements.Find("BackgroundPanel", _references.BackgroundPanel);
  elements.FindAll("Background", _references.Background);
  elements.FindAll("BackgroundHorizontal", _references.BackgroundHorizontal);
  elements.FindAll("BackgroundVertical", _references.BackgroundVertical);
  elements.Find("TextPanel", _references.TextPanel);
  elements.Find("Text", _references.Text);
  elements.Find("Icon", _references.Icon);
  elements.Find("Shine", _references.ShineObj);
  elements.Find("LeftShine", _references.LeftShine);
  elements.Find("RightShine", _references.RightShine);
}

void GlobalButton::Bound() {
  NeedPalette(*this, _colorPalette);
  _references.InnerButton = &GetObject().GetOrAdd<Button>();
  _references.InnerButton->OnClick.ConnectForever([this] { OnButtonClicked(); });
  Reset();
}

void GlobalButton::SetType(GlobalButtonType type) {
  _type = type;
  Reset();
}
void GlobalButton::SetText(std::string text) {
  _text = std::move(text);
  Reset();
}
void GlobalButton::SetInteractable(bool interactable) {
  _interactable = interactable;
  Reset();
}
void GlobalButton::SetBackgroundInverted(bool inverted) {
  _backgroundInverted = inverted;
  Reset();
}
void GlobalButton::SetIcon(std::string icon) {
  _overrideAttributes.Icon = std::move(icon);
  _overrideAttributes.ShowIcon = true;
  Reset();
}

void GlobalButton::Reset() {
  auto* rect = Get<RectTransform>();
  if (!rect || !_references.Text) return;
  Vec2 size = rect->Size();
  Vec3 scale = GetObject().LocalScale();
  _references.Reset(_text, _interactable, _backgroundInverted,
                    _colorPalette->Colors.At(_type).Override(_overrideAttributes),
                    {size.x * scale.x, size.y * scale.y});
}

void GlobalButton::References::Reset(const std::string& message, bool interactable, bool inverted,
                                     const GlobalButtonAttributes& attributes, Vec2 parentSize) const {
  if (std::abs(parentSize.x) < NoSize || std::abs(parentSize.y) < NoSize) return;
  InnerButton->Interactable = interactable;
  // The background keeps its proportions in height and stretches in width.
  float factor = parentSize.y / BackgroundPanel->Size().y;
  BackgroundPanel->GetObject().SetLocalScale({factor, inverted ? -factor : factor, factor});
  BackgroundPanel->SetWidth(parentSize.x / factor);
  Paint(Background, attributes.Background);
  Paint(BackgroundHorizontal, attributes.BevelHorizontal);
  Paint(BackgroundVertical, attributes.BevelVertical);
  ShowIcon(*Icon, attributes.ShowIcon, attributes.Icon);
  TextPanel->GetObject().SetLocalScale({factor, factor, factor});
  TextPanel->SetSize(parentSize / factor);
  ShineObj->SetActive(attributes.ShowShine);
  if (attributes.ShowShine) {
    LeftShine->Color = attributes.LeftShineColor;
    RightShine->Color = attributes.RightShineColor;
  }
  ShowLabel(*Text, message, attributes.TextColor, attributes.ShowShadow, attributes.ShadowColor);
}

// Primary button

void PrimaryButton::Bind(Elements& elements) {
  elements.Find("BackgroundPanel", _references.BackgroundPanel);
  elements.FindAll("BackgroundBase", _references.BackgroundBase);
  elements.FindAll("BackgroundInner", _references.BackgroundInner);
  elements.FindAll("BackgroundTop", _references.BackgroundTop);
  elements.FindAll("BackgroundBottom", _references.BackgroundBottom);
  elements.Find("Text", _references.Text);
  elements.Find("Icon", _references.Icon);
  elements.FindIfAny("Shine", _references.Shine);
}

void PrimaryButton::Bound() {
  NeedPalette(*this, _colorPalette);
  _references.InnerButton = &GetObject().GetOrAdd<Button>();
  _references.InnerButton->OnClick.ConnectForever([this] { OnButtonClicked(); });
  Reset();
}

void PrimaryButton::SetType(PrimaryButtonType type) {
  _type = type;
  Reset();
}
void PrimaryButton::SetText(std::string text) {
  _text = std::move(text);
  Reset();
}
void PrimaryButton::SetInteractable(bool interactable) {
  _interactable = interactable;
  Reset();
}
void PrimaryButton::SetBackgroundInverted(bool inverted) {
  _backgroundInverted = inverted;
  Reset();
}

void PrimaryButton::OnFrame() {
  constexpr int32_t Frames = 10;
  if (_qtOfUpdates >= Frames) return;
  _qtOfUpdates++;
  Reset();
}

void PrimaryButton::Reset() {
  auto* rect = Get<RectTransform>();
  if (!rect || !_references.Text) return;
  Vec2 size = rect->Rect().Size();
  Vec3 scale = GetObject().LocalScale();
  _references.Reset(_text, _interactable, _backgroundInverted,
                    _colorPalette->Colors.At(_type).Override(_overrideAttributes),
                    {size.x * scale.x, size.y * scale.y});
}

void PrimaryButton::References::Reset(const std::string& message, bool interactable, bool inverted,
                                      const PrimaryButtonAttributes& attributes, Vec2 parentSize) const {
  if (std::abs(parentSize.x) < NoSize || std::abs(parentSize.y) < NoSize) return;
  InnerButton->Interactable = interactable;
  Vec2 panel = BackgroundPanel->Size();
  float side = inverted ? -1.f : 1.f;
  BackgroundPanel->GetObject().SetLocalScale({std::abs(parentSize.x / panel.x) * side,
                                              std::abs(parentSize.y / panel.y) * side,
                                              BackgroundPanel->GetObject().LocalScale().z});
  Paint(BackgroundBase, inverted ? attributes.BackgroundInner : attributes.Background);
  Paint(BackgroundInner, inverted ? attributes.Background : attributes.BackgroundInner);
  Paint(BackgroundTop, inverted ? attributes.BevelBottom : attributes.BevelTop);
  Paint(BackgroundBottom, inverted ? attributes.BevelTop : attributes.BevelBottom);
  ShowIcon(*Icon, attributes.ShowIcon, attributes.Icon);
  if (Shine) {
    Shine->foreground = attributes.LeftShineColor;
    Shine->SetEnabled(attributes.ShowShine);
    Shine->RefreshSettings();
  }
  ShowLabel(*Text, message, attributes.TextColor, attributes.ShowShadow, attributes.ShadowColor);
}

// Others

void GameModeButton::Bind(Elements& elements) {
  elements.FindIfAny("Button", _button);
  if (!_button) _button = Get<PrimaryButton>();
  if (!_button) elements.Find("Button", _button);
  elements.FindAll("PlayerIcon", _icons);
}
void GameModeButton::Bound() {
  _button->OnClick().ConnectForever([this] {
    if (auto click = ButtonClick) click();
  });
}

void GameModeButton::SetGameMode(GameMode gameMode) {
  std::string key = "main_menu_game_mode_" + std::string(NameOf(gameMode));
  std::transform(key.begin(), key.end(), key.begin(),
                 [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; });
  _button->SetText(std::move(key));
  for (size_t i = 0; i < _icons.size(); i++)
    _icons[i]->GetObject().SetActive(static_cast<int>(i) < NumberOfPlayersPerTeam(gameMode));
}

void WrapperButton::Click() {
  if (!Reacts()) return;
  World& world = GetWorld();
  Ref<SceneObject> object = &GetObject();
  SoundEvent sound = soundOnClick;
  Button::Click();
  if (object) {
    SoundEvents::Play(sound, *object);
    return;
  }
  // It has closed its own screen; what has begun to sound outlives its object.
  SceneObject& place = world.Create("Click");
  SoundEvents::Play(sound, place);
  world.Destroy(&place);
}

}  // namespace Skelder
