#pragma once

#include "screens/lobby/LeagueBadgeView.h"
#include "screens/menu/MenuViewController.h"
#include "ui/CellCollection.h"

namespace Skelder {

// "objects/ui/LeagueCellView.json": a league, with the characters and items that it unlocks.
class LeagueCellView final : public CellView {
public:
  struct League {
    int32_t Number = 0;
    std::string Name;  // key of a text
    std::string Badge;
    int32_t Trophies = 0;                        // how many trophies it needs
    std::vector<std::string> Characters, Items;  // pictures
  };
  void Setup(const League& league);

protected:
  void Bind(Elements& elements) override;

private:
  void AddIcons(SceneObject& panel, const std::vector<std::string>& sprites);

  Ref<Text> _leagueTitle, _trophiesRangeText;
  Ref<LeagueBadgeView> _leagueBadge;
  Ref<RectTransform> _unlockedCharPanel, _itemPanel;
  Ref<RectTransform> _middlePos;  // the place for a panel if there is only one
};

class LeagueView final : public MenuView {
public:
  CellGrid& CellCollection() const { return *_itemGrid; }
  SceneObject& GridContent() const { return *_itemGrid->Content(); }

protected:
  void Bind(Elements& elements) override;

private:
  Ref<CellGrid> _itemGrid;
};

}  // namespace Skelder
