#pragma once

#include "core/SoundTypes.h"
#include "core/StoredDictionary.h"
#include "engine/Asset.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"
#include "match/MatchTypes.h"
#include "ui/Effects.h"

// The two styled families of buttons. A style is the entry of a palette by the button's type, with what the
// button itself overrides laid over it. Every setter paints the button anew.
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

struct GlobalButtonAttributes {
  Color Background = NoColor, BevelHorizontal = NoColor, BevelVertical = NoColor, TextColor = NoColor;
  bool ShowShadow = false;
  Color ShadowColor = NoColor;
  bool ShowIcon = false;
  std::string Icon;
  bool ShowShine = false;
  Color LeftShineColor = NoColor, RightShineColor = NoColor;
  static constexpr auto Fields = FieldList(
      Field("Background", &GlobalButtonAttributes::Background),
      Field("BevelHorizontal", &GlobalButtonAttributes::BevelHorizontal),
      Field("BevelVertical", &GlobalButtonAttributes::BevelVertical),
      Field("TextColor", &GlobalButtonAttributes::TextColor),
      Field("ShowShadow", &GlobalButtonAttributes::ShowShadow),
      Field("ShadowColor", &GlobalButtonAttributes::ShadowColor),
      Field("ShowIcon", &GlobalButtonAttributes::ShowIcon), Field("Icon", &GlobalButtonAttributes::Icon),
      Field("ShowShine", &GlobalButtonAttributes::ShowShine),
      Field("LeftShineColor", &GlobalButtonAttributes::LeftShineColor),
      Field("RightShineColor", &GlobalButtonAttributes::RightShineColor));
  // These with what `priority` sets: it can switch shadow, icon and shine on, never off.
  GlobalButtonAttributes Override(const GlobalButtonAttributes& priority) const;
};

struct PrimaryButtonAttributes {
  Color Background = NoColor, BackgroundInner = NoColor, BevelTop = NoColor, BevelBottom = NoColor,
        TextColor = NoColor;
  bool ShowShadow = false;
  Color ShadowColor = NoColor;
  bool ShowIcon = false;
  std::string Icon;
  bool ShowShine = false;
  Color LeftShineColor = NoColor;
  static constexpr auto Fields = FieldList(
      Field("Background", &PrimaryButtonAttributes::Background),
      Field("BackgroundInner", &PrimaryButtonAttributes::BackgroundInner),
      Field("BevelTop", &PrimaryButtonAttributes::BevelTop),
      Field("BevelBottom", &PrimaryButtonAttributes::BevelBottom),
      Field("TextColor", &PrimaryButtonAttributes::TextColor),
      Field("ShowShadow", &PrimaryButtonAttributes::ShowShadow),
      Field("ShadowColor", &PrimaryButtonAttributes::ShadowColor),
      Field("ShowIcon", &PrimaryButtonAttributes::ShowIcon), Field("Icon", &PrimaryButtonAttributes::Icon),
      Field("ShowShine", &PrimaryButtonAttributes::ShowShine),
      Field("LeftShineColor", &PrimaryButtonAttributes::LeftShineColor));
  PrimaryButtonAttributes Override(const PrimaryButtonAttributes& priority) const;
};

// style/GlobalButtons.json and style/PrimaryButtons.json
struct GlobalButtonAttributesObject {
  static constexpr const char* Folder = "style";
  StoredDictionary<GlobalButtonType, GlobalButtonAttributes> Colors;
  static constexpr auto Fields = FieldList(Field("Colors", &GlobalButtonAttributesObject::Colors));
};
struct PrimaryButtonAttributesObject {
  static constexpr const char* Folder = "style";
  StoredDictionary<PrimaryButtonType, PrimaryButtonAttributes> Colors;
  static constexpr auto Fields = FieldList(Field("Colors", &PrimaryButtonAttributesObject::Colors));
};

// "objects/ui/GlobalButton.json": background layers, a label, an icon and a shine of two sides.
class GlobalButton final : public BoundComponent {
public:
  GlobalButtonType Type() const { return _type; }
  void SetType(GlobalButtonType type);
  // The key of a text; a whole number is shown as it is.
  const std::string& Text() const { return _text; }
  void SetText(std::string text);
  bool Interactable() const { return _interactable; }
  void SetInteractable(bool interactable);
  bool BackgroundInverted() const { return _backgroundInverted; }
  void SetBackgroundInverted(bool inverted);
  const std::string& Icon() const { return _overrideAttributes.Icon; }
  void SetIcon(std::string icon);

  Signal<>& OnClick() { return _onClick; }
  void OnButtonClicked() { _onClick(); }
  Skelder::Text& TextComponent() const { return *_references.Text; }
  void Reset();

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  struct References {
    Ref<RectTransform> BackgroundPanel;
    std::vector<Ref<Image>> Background, BackgroundHorizontal, BackgroundVertical;
    Ref<Button> InnerButton;
    Ref<RectTransform> TextPanel;
    Ref<Skelder::Text> Text;
    Ref<Image> Icon;
    Ref<SceneObject> ShineObj;
    Ref<Image> LeftShine, RightShine;
    void Reset(const std::string& message, bool interactable, bool inverted,
               const GlobalButtonAttributes& attributes, Vec2 parentSize) const;
  };

  GlobalButtonType _type = GlobalButtonType::Primary;
  std::string _text;
  bool _interactable = true, _backgroundInverted = false;
  Signal<> _onClick;
  GlobalButtonAttributes _overrideAttributes;
  Asset<GlobalButtonAttributesObject> _colorPalette;
  References _references;

public:
  static constexpr auto Fields = FieldList(
      Field("ButtonType", &GlobalButton::_type), Field("Text", &GlobalButton::_text),
      Field("Interactable", &GlobalButton::_interactable),
      Field("BackgroundInverted", &GlobalButton::_backgroundInverted),
      Field("Override", &GlobalButton::_overrideAttributes), Field("Palette", &GlobalButton::_colorPalette));
};

// "objects/ui/PrimaryButton.json": a base with an inner background and two bevels.
class PrimaryButton final : public BoundComponent, public IFrameObserver {
public:
  PrimaryButtonType Type() const { return _type; }
  void SetType(PrimaryButtonType type);
  const std::string& Text() const { return _text; }
  void SetText(std::string text);
  bool Interactable() const { return _interactable; }
  void SetInteractable(bool interactable);
  bool BackgroundInverted() const { return _backgroundInverted; }
  void SetBackgroundInverted(bool inverted);

  Signal<>& OnClick() { return _onClick; }
  void OnButtonClicked() { _onClick(); }
  Skelder::Text& TextComponent() const { return *_references.Text; }
  void Reset();
  // In its first frames it follows the layout's last word on its size.
  void OnFrame() override;

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  struct References {
    Ref<Button> InnerButton;
    Ref<RectTransform> BackgroundPanel;
    std::vector<Ref<Image>> BackgroundBase, BackgroundInner, BackgroundTop, BackgroundBottom;
    Ref<Skelder::Text> Text;
    Ref<Image> Icon;
    Ref<UIShine> Shine;
    void Reset(const std::string& message, bool interactable, bool inverted,
               const PrimaryButtonAttributes& attributes, Vec2 parentSize) const;
  };

  PrimaryButtonType _type = PrimaryButtonType::Blue;
  std::string _text;
  bool _interactable = true, _backgroundInverted = false;
  Signal<> _onClick;
  PrimaryButtonAttributes _overrideAttributes;
  Asset<PrimaryButtonAttributesObject> _colorPalette;
  References _references;
  int32_t _qtOfUpdates = 0;

public:
  static constexpr auto Fields =
      FieldList(Field("ButtonType", &PrimaryButton::_type), Field("Text", &PrimaryButton::_text),
                Field("Interactable", &PrimaryButton::_interactable),
                Field("BackgroundInverted", &PrimaryButton::_backgroundInverted),
                Field("Override", &PrimaryButton::_overrideAttributes),
                Field("Palette", &PrimaryButton::_colorPalette));
};

// Names the chosen mode and shows one icon for each member of a team.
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

// A plain button that is heard.
class WrapperButton final : public Button {
public:
  SoundEvent soundOnClick;
  void Click() override;
  static constexpr auto Fields = FieldListWith(Button::Fields, Field("Sound", &WrapperButton::soundOnClick));
};

}  // namespace Skelder
