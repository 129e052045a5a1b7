#include "screens/lobby/LoadoutItemCell.h"

#include "ui/LocalizedText.h"

namespace Skelder {

void LoadoutItemCell::Bind(Elements& elements) {
  elements.Find("Card", _card);
  elements.Find("Selected", _selectedImg);
  elements.Find("IsNew", _isNewPanel);
  elements.Find("GrayOut", _grayOutOverlay);
  elements.Find("BarPanel", _barPanel);
  elements.Find("LevelPanel", _levelPanelBg);
  elements.Find("LevelLabel", _levelLabel);
  elements.Find("UpgradeBar", _upgradeBar);
  elements.Find("Note", _notePanel);
  elements.Find("NoteLabel", _noteLabel);
  elements.Find("Equipped", _equippedLabel);
  elements.Find("NotUsable", _notUsableLabel);
}

void LoadoutItemCell::Bound() {
  SetupInput(0, [this](CellView&) {
    if (const auto pressed = Pressed) pressed();
  });
}

void LoadoutItemCell::Setup(const std::string& itemSprite, MetagameRarityType rarity) {
  Pressed = nullptr;
  _card->Setup(itemSprite, rarity);
  for (const auto* part : {&_selectedImg, &_grayOutOverlay, &_barPanel, &_notePanel, &_equippedLabel,
                           &_notUsableLabel, &_isNewPanel})
    (*part)->SetActive(false);
}

void LoadoutItemCell::SetProgress(int32_t level, int32_t currentAmount, int32_t upgradeAmount) {
  _barPanel->SetActive(level > 0);
  _levelLabel->Value = std::to_string(level);
  _upgradeBar->GetObject().SetActive(upgradeAmount > 0);  // hidden at the highest level
  _upgradeBar->Setup(currentAmount, upgradeAmount);
  _levelPanelBg->Color = currentAmount < upgradeAmount ? _levelPanelRegular : _levelPanelUpgradeable;
}

void LoadoutItemCell::SetIsAlreadyEquipped(bool isAlreadyEquipped) {
  _equippedLabel->SetActive(isAlreadyEquipped);
  _grayOutOverlay->SetActive(isAlreadyEquipped);
}

void LoadoutItemCell::SetNotUsable() {
  _notUsableLabel->SetActive(true);
  _grayOutOverlay->SetActive(true);
}

void LoadoutItemCell::SetUnlocksAtLeague(int32_t league) {
  ShowNote("unlocks_at");
  _noteLabel->Value += "\n" + Localized(GetWorld(), "league_n", {std::to_string(league)});
}

void LoadoutItemCell::ShowNote(const std::string& key) {
  _grayOutOverlay->SetActive(true);
  _notePanel->SetActive(true);
  _noteLabel->Value = Localized(GetWorld(), key);
}

}  // namespace Skelder
