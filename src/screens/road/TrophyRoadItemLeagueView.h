#pragma once

#include "core/CharactersConfigObject.h"
#include "metagame/MetagameConfigCollection.h"
#include "screens/lobby/Character3dView.h"
#include "screens/lobby/EquippedLoadoutView.h"
#include "screens/road/TrophyRoadItemView.h"

namespace Skelder {

// The beginning of a league on the trophy road: its name, and the characters and items that it unlocks.
class TrophyRoadItemLeagueView final : public TrophyRoadItemView {
public:
  TrophyRoadItemType Type() const override { return TrophyRoadItemType::League; }

  void SetupEnvironment(const LeagueTrophyRoadInfo& look);
  void SetupHeader(int32_t league, Color headerColor, Color subHeaderColor);
  void SetupChars(const std::vector<const CharacterObject*>& characters);
  struct Item {
    std::string Sprite;
    MetagameRarityType Rarity{};
  };
  // Without items, it either says that there will be more, or shows nothing.
  void SetupItems(const std::vector<Item>& items, Color textColor, bool showMoreItems);

  void SetEnabled(bool isEnabled) override;
  void SetSeen(bool isSeen) override;

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Text> _headerText, _subHeaderText, _itemsText, _itemsComingSoonText;
  Ref<SceneObject> _itemsContainer, _charComingSoonContainer;
  Ref<Image> _itemsBackground, _header, _base, _overlay, _overlay2, _veil;
  Ref<Character3dView> _character3d;
  std::vector<Ref<EquippedLoadoutItemCell>> _itemCells;
  bool _hasChars = false;
};

}  // namespace Skelder
