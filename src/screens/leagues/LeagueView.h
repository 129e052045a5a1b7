#pragma once

#include "screens/lobby/LeagueBadgeView.h"
#include "screens/menu/MenuViewController.h"
#include "ui/CellCollection.h"

namespace Skelder {

// "objects/ui/LeagueCellView.json": a league with what it unlocks.
class LeagueCellView final : public CellView {
public:
  struct League {
    int32_t Number = 0;
    std::string Name;  // text key
    std::string Badge;
    int32_t Trophies = 0;                        // from which it begins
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
  Ref<RectTransform> _middlePos;  // where a panel stands that is alone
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
