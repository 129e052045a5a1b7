#pragma once

#include "engine/Names.h"
#include "engine/canvas/Controls.h"
#include "screens/ranking/RankingRows.h"
#include "ui/View.h"

namespace Skelder {

struct CharacterObject;

// "objects/ui/RankingItem.json": a row. The template sets the colours.
class RankingItem final : public BoundComponent {
public:
  void Setup(const RankingRow& row, bool light, bool localPlayer);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Image> _bg;
  Ref<SceneObject> _medal;
  Ref<Text> _position, _playerName, _points;

  // Set by the template.
  Color _lightColorBg, _darkColorBg, _playerColorBg;
  Color _firstColorBg, _secondColorBg, _thirdColorBg;  // of the first places' numbers

public:
  static constexpr auto Fields = FieldList(Field("LightColorBg", &RankingItem::_lightColorBg),
                                           Field("DarkColorBg", &RankingItem::_darkColorBg),
                                           Field("PlayerColorBg", &RankingItem::_playerColorBg),
                                           Field("FirstColorBg", &RankingItem::_firstColorBg),
                                           Field("SecondColorBg", &RankingItem::_secondColorBg),
                                           Field("ThirdColorBg", &RankingItem::_thirdColorBg));
};

// "objects/ui/RankingCharButton.json": the tab for a character. The view has another one for all players.
class RankingCharButton final : public BoundComponent {
public:
  std::string CharKey;  // "" for all players
  Skelder::Toggle& Toggle() const { return *_toggle; }
  void Setup(const std::string& icon, const std::string& key);

protected:
  void Bind(Elements& elements) override;
  void Bound() override { Setup(_sprite, CharKey); }

private:
  std::vector<Ref<Image>> _charIcon;
  Ref<Skelder::Toggle> _toggle;
  PictureName _sprite;  // set by the template for all players

public:
  static constexpr auto Fields = FieldList(Field("Sprite", &RankingCharButton::_sprite));
};

class RankingView final : public CanvasView {
public:
  Ref<Button> CloseButton;
  Signal<const std::string&> OnRankingChange;  // raised with the key of the new tab

  // Creates a tab for each character, beside the one for all players.
  void SetupButtons(const std::string& active, const std::vector<const CharacterObject*>& characters);
  // Shows a rotating icon in place of the list.
  void Loading();
  // Scrolls to the player's own row.
  void Setup(const std::string& currentPlayerId, const RankingRows& rows);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<ScrollView> _scroll;
  Ref<SceneObject> _content, _loadingIcon;
  Ref<ToggleGroup> _subHeader;
  Ref<RankingCharButton> _allPlayers;
};

}  // namespace Skelder
