#pragma once

#include "core/SoundTypes.h"
#include "core/StoredDictionary.h"
#include "engine/Asset.h"
#include "engine/Names.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Layout.h"
#include "match/MatchTypes.h"
#include "ui/Effects.h"

// The two families of buttons with styles. The button's type selects a style from a palette, and the button's
// own settings replace parts of it. The button is painted anew whenever a setting or its size changes.
namespace Skelder {

// clang-format off
enum class GlobalButtonType : int32_t {
  Primary = 0, Secondary = 1, Accept = 2, Cancel = 3, Play = 4, Inactive = 5, Upgrade = 6, SpendGems = 7,
  UpgradeNotEnough = 8, LoginButton = 9, ChestOpenNow = 10, ChestStartUnlock = 11
};
constexpr auto EnumTable(GlobalButtonType) {
  using enum GlobalButtonType;
  return EnumNames<GlobalButtonType>({{"Primary", Primary}, {"Secondary", Secondary}, {"Accept", Accept},
    {"Cancel", Cancel}, {"Play", Play}, {"Inactive", Inactive}, {"Upgrade", Upgrade}, {"SpendGems", SpendGems},
    {"UpgradeNotEnough", UpgradeNotEnough}, {"LoginButton", LoginButton}, {"ChestOpenNow", ChestOpenNow},
    {"ChestStartUnlock", ChestStartUnlock}});
}
enum class PrimaryButtonType : int32_t {
  Blue = 0, Green = 1, Red = 2, Yellow = 3, Purple = 4, DisabledBlue = 5, ItemEquip = 10001,
  ItemUpgradeWithIcon = 10002
};
constexpr auto EnumTable(PrimaryButtonType) {
  using enum PrimaryButtonType;
  return EnumNames<PrimaryButtonType>({{"Blue", Blue}, {"Green", Green}, {"Red", Red}, {"Yellow", Yellow},
    {"Purple", Purple}, {"DisabledBlue", DisabledBlue}, {"ItemEquip", ItemEquip},
    {"ItemUpgradeWithIcon", ItemUpgradeWithIcon}});
}
// clang-format on

constexpr Color NoColor{0, 0, 0, 0};

// The look of a type of button. It comes from the palette, and a button can override it.
struct ButtonAttributes {
  Color Background = NoColor, TextColor = NoColor;
  bool ShowShadow = false;
  Color ShadowColor = NoColor;
  bool ShowIcon = false;
  PictureName Icon;
  bool ShowShine = false;
  Color LeftShineColor = NoColor;
  static constexpr auto Fields = FieldList(
      Field("Background", &ButtonAttributes::Background), Field("TextColor", &ButtonAttributes::TextColor),
      Field("ShowShadow", &ButtonAttributes::ShowShadow),
      Field("ShadowColor", &ButtonAttributes::ShadowColor), Field("ShowIcon", &ButtonAttributes::ShowIcon),
      Field("Icon", &ButtonAttributes::Icon), Field("ShowShine", &ButtonAttributes::ShowShine),
      Field("LeftShineColor", &ButtonAttributes::LeftShineColor));
};

struct GlobalButtonAttributes : ButtonAttributes {
  Color BevelHorizontal = NoColor, BevelVertical = NoColor, RightShineColor = NoColor;
  static constexpr auto Fields = FieldListWith(
      ButtonAttributes::Fields, Field("BevelHorizontal", &GlobalButtonAttributes::BevelHorizontal),
      Field("BevelVertical", &GlobalButtonAttributes::BevelVertical),
      Field("RightShineColor", &GlobalButtonAttributes::RightShineColor));
  // Returns these attributes with everything that `priority` sets. It can switch on shadow, icon and shine,
  // but not switch them off.
  GlobalButtonAttributes Override(const GlobalButtonAttributes& priority) const;
};

struct PrimaryButtonAttributes : ButtonAttributes {
  Color BackgroundInner = NoColor, BevelTop = NoColor, BevelBottom = NoColor;
  static constexpr auto Fields = FieldListWith(
      ButtonAttributes::Fields, Field("BackgroundInner", &PrimaryButtonAttributes::BackgroundInner),
      Field("BevelTop", &PrimaryButtonAttributes::BevelTop),
      Field("BevelBottom", &PrimaryButtonAttributes::BevelBottom));
  PrimaryButtonAttributes Override(const PrimaryButtonAttributes& priority) const;
};

template <class Type, class TypeAttributes>
struct ButtonPalette {
  using ButtonType = Type;
  using Attributes = TypeAttributes;
  static constexpr const char* Folder = "style";
  StoredDictionary<ButtonType, Attributes> Colors;
  static constexpr auto Fields = FieldList(Field("Colors", &ButtonPalette::Colors));
};
// style/GlobalButtons.json and style/PrimaryButtons.json
using GlobalButtonAttributesObject = ButtonPalette<GlobalButtonType, GlobalButtonAttributes>;
using PrimaryButtonAttributesObject = ButtonPalette<PrimaryButtonType, PrimaryButtonAttributes>;

// The base of both families: a label, an icon, and a type with its colours.
template <class Palette>
class StyledButton : public BoundComponent, public ISizeObserver {
public:
  using ButtonType = typename Palette::ButtonType;
  using Attributes = typename Palette::Attributes;

  ButtonType Type() const { return _type; }
  void SetType(ButtonType type) { Change(_type, type); }
  // The key of a text. Whole numbers, and keys that no language has, are shown as they are.
  const std::string& Text() const { return _text; }
  void SetText(std::string text) { Change(_text, std::move(text)); }
  bool Interactable() const { return _interactable; }
  void SetInteractable(bool interactable) { Change(_interactable, interactable); }
  bool BackgroundInverted() const { return _backgroundInverted; }
  void SetBackgroundInverted(bool inverted) { Change(_backgroundInverted, inverted); }

  Signal<>& OnClick() { return _onClick; }
  void OnButtonClicked() { _onClick(); }
  Skelder::Text& TextComponent() const { return *_label; }
  void Reset();
  void OnSized(Vec2 size) override {
    if (size != _size) Reset();
  }

protected:
  void Bind(Elements& elements) override;
  void Bound() override;
  // Paints the parts that only this family has, for a button of this size.
  virtual void Paint(const Attributes& attributes, Vec2 size) = 0;

  template <class T, class To>
  void Change(T& value, To to) {
    value = std::move(to);
    Reset();
  }

  Attributes _overrideAttributes;

private:
  ButtonType _type{};
  TextKey _text;
  bool _interactable = true, _backgroundInverted = false;
  float _textScale = 1;
  Signal<> _onClick;
  Asset<Palette> _colorPalette;
  Ref<Skelder::Text> _label;
  Ref<Image> _icon;
  Vec2 _size;  // the size for which it was last painted

public:
  static constexpr auto Fields = FieldList(
      Field("ButtonType", &StyledButton::_type), Field("Text", &StyledButton::_text),
      Field("TextScale", &StyledButton::_textScale), Field("Interactable", &StyledButton::_interactable),
      Field("BackgroundInverted", &StyledButton::_backgroundInverted),
      Field("Override", &StyledButton::_overrideAttributes), Field("Palette", &StyledButton::_colorPalette));
};

// "objects/ui/GlobalButton.json": layered backgrounds, and a shine with two sides.
class GlobalButton final : public StyledButton<GlobalButtonAttributesObject> {
public:
  const std::string& Icon() const { return _overrideAttributes.Icon; }
  void SetIcon(std::string icon);

protected:
  void Bind(Elements& elements) override;
  void Paint(const GlobalButtonAttributes& attributes, Vec2 size) override;

private:
  Ref<RectTransform> _backgroundPanel, _textPanel;
  std::vector<Ref<Image>> _background, _backgroundHorizontal, _backgroundVertical;
  Ref<SceneObject> _shineObj;
  Ref<Image> _leftShine, _rightShine;
};

// "objects/ui/PrimaryButton.json": a base with an inner background, two bevels, and a shine that moves across
// it.
class PrimaryButton final : public StyledButton<PrimaryButtonAttributesObject> {
protected:
  void Bind(Elements& elements) override;
  void Paint(const PrimaryButtonAttributes& attributes, Vec2 size) override;

private:
  Ref<RectTransform> _backgroundPanel;
  std::vector<Ref<Image>> _backgroundBase, _backgroundInner, _backgroundTop, _backgroundBottom;
  Ref<UIShine> _shine;
};

// Shows the name of the selected mode, with an icon for each member of a team.
class GameModeButton final : public BoundComponent {
public:
  std::function<void()> ButtonClick;
  void SetGameMode(GameMode gameMode);

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  Ref<PrimaryButton> _button;
  std::vector<Ref<Image>> _icons;
};

// A plain button that plays the click sound.
class WrapperButton final : public Button {
public:
  SoundEvent soundOnClick;
  void Click() override;
  static constexpr auto Fields = FieldListWith(Button::Fields, Field("Sound", &WrapperButton::soundOnClick));
};

}  // namespace Skelder
