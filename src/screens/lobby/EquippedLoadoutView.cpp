#include "screens/lobby/EquippedLoadoutView.h"

namespace Skelder {

void EquippedLoadoutItemCell::Bind(Elements& elements) {
  elements.Find("ItemContainer", _itemContainer);
  elements.Find("Card", _card);
  elements.Find("BgEmpty", _bgEmpty);
  elements.Find("BgEmptyPlus", _bgEmptyPlus);
  elements.Find("BgSelected", _bgSelected);
  elements.Find("SelectionShine", _rectSelectionAnim);
  elements.Find("LevelPanel", _levelPanel);
  elements.Find("LevelLabel", _levelLabel);
}

void EquippedLoadoutItemCell::Setup(const std::string& itemSprite, MetagameRarityType rarity) {
  _itemContainer->SetActive(true);
  _levelPanel->SetActive(false);
  _bgEmpty->SetActive(false);
  _card->GetObject().SetActive(true);
  _card->Setup(itemSprite, rarity);
}

void EquippedLoadoutItemCell::SetEmpty(bool showAddButton, bool hasLoadout) {
  _itemContainer->SetActive(showAddButton);
  if (!showAddButton) return;
  _levelPanel->SetActive(false);
  _bgEmpty->SetActive(true);
  _card->GetObject().SetActive(false);
  _bgEmptyPlus->Color = hasLoadout ? _colorEmptyWithLoadout : _colorEmptyWithoutLoadout;
}

void EquippedLoadoutItemCell::SetLevel(int32_t level, bool expanded) {
  _levelLabel->Value = std::to_string(level);
  _levelPanel->SetLocalScale(expanded ? Vec3{1.6f, 1.6f, 1} : Vec3{1, 1, 1});
  _levelPanel->SetActive(true);
}

void EquippedLoadoutItemCell::SetSelected(bool isSelected) {
  _bgSelected->SetActive(isSelected);
  _rectSelectionAnim->GetObject().SetActive(isSelected);
  _animSelected.Kill();
  if (!isSelected) return;
  constexpr double pause = 0.25, crossing = 1.2;
  constexpr Vec3 across{228, -228, 0};
  if (!_initialSelectionPos) _initialSelectionPos = _rectSelectionAnim->LocalPosition();
  _rectSelectionAnim->SetLocalPosition(*_initialSelectionPos);
  _animSelected = NewSequence(GetObject());
  _animSelected.AppendInterval(pause)
      .Append(MoveLocalTo(_rectSelectionAnim->GetObject(), *_initialSelectionPos + across, crossing)
                  .SetEase(Ease::InOutCirc))
      .AppendInterval(pause)
      .SetLoops(-1);
}

void EquippedLoadoutView::Bound() {
  if (std::ssize(_equippedLoadoutItemCells) != MetagameLoadout::Slots)
    throw ContentError(GetObject().Name + ": expected " + std::to_string(MetagameLoadout::Slots) +
                       " objects \"ItemCell\"");
}

void EquippedLoadoutView::Setup(const MetagameItemCache& itemCache, const MetagameItemConfig& itemConfig,
                                const MetagameItemDataMap& itemAssetConfig) {
  _itemCache = &itemCache;
  _itemConfig = &itemConfig;
  _itemAssetConfig = &itemAssetConfig;
}

void EquippedLoadoutView::SetupView(std::function<void(CellView&)> onLoadoutCellClick) {
  int32_t index = 0;
  for (const auto& cell : _equippedLoadoutItemCells) {
    cell->SetupInput(index++, onLoadoutCellClick);
    cell->SetSelected(false);
  }
}

void EquippedLoadoutView::UpdateLoadout(const MetagameLoadout& loadout, bool withLevel,
                                        bool showAddButtonPlaceholder) {
  for (size_t i = 0; i < _equippedLoadoutItemCells.size(); i++) {
    EquippedLoadoutItemCell& cell = *_equippedLoadoutItemCells[i];
    cell.SetSelected(false);
    const std::string key = loadout.KeyAt(i), picture = _itemAssetConfig->GetItemSprite(key);
    // An item of a later version has no picture.
    if (picture.empty()) {
      cell.SetEmpty(showAddButtonPlaceholder, !loadout.LoadoutId.empty());
      continue;
    }
    cell.Setup(picture, _itemConfig->GetRarity(key));
    if (withLevel) cell.SetLevel(_itemCache->GetItem(key).Level, false);
  }
}

void EquippedLoadoutView::SetSelected(int32_t index) {
  for (size_t i = 0; i < _equippedLoadoutItemCells.size(); i++)
    _equippedLoadoutItemCells[i]->SetSelected(static_cast<int32_t>(i) == index);
}

void EquippedLoadoutView::AnimateAllCells() {
  StartRoutine(PunchOneAfterAnother());
}

Routine EquippedLoadoutView::PunchOneAfterAnother() {
  constexpr double between = 0.12;
  for (const auto& cell : _equippedLoadoutItemCells) {
    cell->AnimPunchScale(2);
    co_await Seconds(between);
  }
}

}  // namespace Skelder
