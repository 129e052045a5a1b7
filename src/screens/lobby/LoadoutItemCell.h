#pragma once

#include "engine/canvas/Text.h"
#include "screens/lobby/ItemCard.h"
#include "screens/lobby/UpgradeBar.h"
#include "ui/CellCollection.h"

namespace Skelder {

// "objects/ui/LoadoutItemCell.json": an item in a grid. Shows its level and cards, or why it can't be used.
class LoadoutItemCell final : public CellView {
public:
  // Shows only the item, and removes everything else from earlier calls.
  void Setup(const std::string& itemSprite, MetagameRarityType rarity);
  void SetSelected(bool isSelected) { _selectedImg->SetActive(isSelected); }
  // For an item that the player owns.
  void SetProgress(int32_t level, int32_t currentAmount, int32_t upgradeAmount);
  void SetIsNew(bool isNew) { _isNewPanel->SetActive(isNew); }
  void SetIsAlreadyEquipped(bool isAlreadyEquipped);
  void SetNotUsable();
  void SetNotFound() { ShowNote("not_found"); }
  void SetUnlocksAtLeague(int32_t league);

  std::function<void()> Pressed;

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  void ShowNote(const std::string& key);

  Ref<ItemCard> _card;
  Ref<SceneObject> _selectedImg, _isNewPanel, _grayOutOverlay, _barPanel, _notePanel, _equippedLabel,
      _notUsableLabel;
  Ref<Image> _levelPanelBg;
  Ref<Text> _levelLabel, _noteLabel;
  Ref<UpgradeBar> _upgradeBar;
  Color _levelPanelRegular, _levelPanelUpgradeable;

public:
  static constexpr auto Fields =
      FieldListWith(CellView::Fields, Field("LevelRegular", &LoadoutItemCell::_levelPanelRegular),
                    Field("LevelUpgradeable", &LoadoutItemCell::_levelPanelUpgradeable));
};

}  // namespace Skelder
