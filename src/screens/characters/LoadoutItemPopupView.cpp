/*
 * Fills the item popup and places it under a cell, without deciding anything about the item
 * itself. Setup writes the texts and ends a pending confirmation; after it, either ShowMissing or
 * ShowOwned chooses between the notice and the two buttons. Both switch the same three objects, so
 * one popup can go from one state to the other. Presses leave through the signals, and the view
 * changes nothing by itself when they fire.
 */
#include "screens/characters/LoadoutItemPopupView.h"

#include <algorithm>

#include "engine/CodeNeeds.h"
#include "engine/World.h"
#include "presentation/sound/SoundsManager.h"
#include "ui/LocalizedText.h"

namespace Skelder {

void LoadoutItemPopupView::Bind(Elements& elements) {
  elements.Find("Panel", _panel);
  elements.Find("ArrowUp", _arrowUp);
  elements.Find("ItemCell", _loadoutItemCell);
  elements.Find("ItemName", _itemNameLabel);
  elements.Find("ItemDescription", _itemDescriptionLabel);
  elements.Find("UpgradePreview", _upgradePreviewLabel);
  elements.Find("TapToConfirm", _tapToConfirmLabel);
  elements.Find("Missing", _missingLabel);
  elements.Find("UpgradeButton", _upgradeBtn);
  elements.Find("EquipButton", _equipBtn);
  elements.Find("Close", _closeBtn);
  elements.Find("Characters", _charactersPanel);
  elements.Find("CharacterCells", _cellParent);
  elements.Find("Celebration", _celebrationView);
  // This looks up the same name as the line before with another type: one reference shows the
  // celebration, the other fills its content.
  elements.Find("Celebration", _levelUpCelebration);
}

void LoadoutItemPopupView::Bound() {
  // The handler keeps a reference to `pressed`, which is a member of this view, and uses `click`
  // only while connecting.
  auto bind = [this](Signal<>& click, Signal<>& pressed) {
    click.ConnectForever([this, &pressed] {
      SoundsManager::Play(SoundType::ButtonCommon, GetObject());
      pressed();
    });
  };
  bind(_upgradeBtn->OnClick(), PressedUpgrade);
  bind(_equipBtn->OnClick(), PressedUse);
  _closeBtn->OnClick.ConnectForever([this] { PressedClose(); });
}

void LoadoutItemPopupView::Setup(const std::string& itemName, const std::string& itemDescription) {
  _itemNameLabel->Value = itemName;
  _itemDescriptionLabel->Value = itemDescription;
  // The popup is reused, so a preview of the previous item must not remain under the new texts.
  SetTapToConfirm("");
}

void LoadoutItemPopupView::ShowMissing(int32_t unlockLeague) {
  const World& world = GetWorld();
  _upgradeBtn->GetObject().SetActive(false);
  _equipBtn->GetObject().SetActive(false);
  _missingLabel->GetObject().SetActive(true);
  _missingLabel->Value = unlockLeague == 0 ? Localized(world, "not_found")
                                           : Localized(world, "unlocks_at") + " " +
                                                 Localized(world, "league_n", {std::to_string(unlockLeague)});
}

void LoadoutItemPopupView::ShowOwned(const Upgrade& upgrade, bool canEquip) {
  _missingLabel->GetObject().SetActive(false);
  _upgradeBtn->GetObject().SetActive(true);
  _equipBtn->GetObject().SetActive(true);
  const bool canUpgrade = upgrade.HasEnoughItems && !upgrade.IsAtMaxLevel;
  // Only the highest level blocks the button. With too few items it looks disabled but still takes
  // taps, so that the controller can answer with a message.
  _upgradeBtn->SetInteractable(!upgrade.IsAtMaxLevel);
  _upgradeBtn->SetType(canUpgrade ? PrimaryButtonType::ItemUpgradeWithIcon : PrimaryButtonType::DisabledBlue);
  // The highest level wins over the other cases. Below it, the price appears only if there are
  // enough items: with Gold 50 the text is "50".
  _upgradeBtn->SetText(upgrade.IsAtMaxLevel ? "maxed_out"
                       : canUpgrade         ? std::to_string(upgrade.Gold)
                                            : "upgrade");
  _equipBtn->SetInteractable(canEquip);
  _equipBtn->SetType(canEquip ? PrimaryButtonType::ItemEquip : PrimaryButtonType::DisabledBlue);
}

void LoadoutItemPopupView::SetTapToConfirm(const std::string& preview) {
  _upgradePreviewLabel->Value = preview;
  _tapToConfirmLabel->GetObject().SetActive(!preview.empty());
}

void LoadoutItemPopupView::ShowCharacters(const std::vector<std::string>& icons,
                                          const std::string& currentIcon) {
  _charactersPanel->SetActive(!icons.empty());
  auto& templates = GetWorld().Service<TemplateLibrary>();
  // Cells are created on demand and kept. After five icons and then three, the last two cells are
  // only hidden.
  while (_characterCells.size() < icons.size())
    _characterCells.push_back(
        &CreateObject<"ui/LoadoutItemEquippableCharCell", IconCell>(templates, _cellParent.Get()));
  for (size_t i = 0; i < _characterCells.size(); i++) {
    _characterCells[i]->GetObject().SetActive(i < icons.size());
    if (i >= icons.size()) continue;
    // The current character is recognized by its icon, so characters that share an icon would both
    // be marked.
    _characterCells[i]->SetPlate(icons[i] == currentIcon ? _bgCurrentChar : _bgDefault);
    _characterCells[i]->SetIcon(icons[i]);
  }
}

void LoadoutItemPopupView::PlayUpgradeItemAnimation(int32_t oldLevel, int32_t newLevel,
                                                    const std::string& itemSprite) {
  _levelUpCelebration->Setup(oldLevel, newLevel, itemSprite);
  _celebrationView->Show(_celebrationDuration);
}

void LoadoutItemPopupView::PlaceBelow(const RectTransform& cell, const RectTransform& within) {
  // This is the middle of the cell's bottom edge.
  const Vec3 tip = cell.At({0.5f, 0});
  _panel->SetPosition(tip);
  const float half = (_panel->At({1, 0.5f}).x - _panel->At({0, 0.5f}).x) / 2;
  const float left = within.At({0, 0.5f}).x + half, right = within.At({1, 0.5f}).x - half;
  // The panel's position counts as its horizontal middle. Within 0 to 100, a panel of width 40 may
  // lie from 20 to 80, so a tip at 95 gives 80. With width 120 the limits would be 60 and 40; the
  // min makes both 40, because std::clamp needs a lower limit that isn't above the upper one.
  _panel->SetPosition({std::clamp(tip.x, std::min(left, right), right), tip.y, tip.z});
  // Set after the panel and from the unclamped x, so the arrow still points at the cell when the
  // panel had to move sideways.
  _arrowUp->SetPosition({tip.x, _arrowUp->Position().y, _arrowUp->Position().z});
}

}  // namespace Skelder
