#pragma once

#include "screens/ViewControllerFactory.h"
#include "screens/characters/LoadoutItemPopupView.h"

namespace Skelder {

// Equips and upgrades an item of a character. The characters' screen has one such popup, and fills it anew
// for each item.
class LoadoutItemPopupViewController final : public SceneViewControllerImplementation<LoadoutItemPopupView> {
public:
  explicit LoadoutItemPopupViewController(const ViewControllerFactory& screens);

  void Setup(const std::string& itemKey, const std::string& charId);
  // Updates the popup from the caches, also after a reload.
  void UpdateUi();
  // The equipped item that will be replaced. "" means an empty slot.
  void SetSelectedEquippedItemKey(const std::string& key) { _selectedEquippedItemKey = key; }
  void PlaceBelow(const RectTransform& cell, const RectTransform& within) { _view->PlaceBelow(cell, within); }

  std::function<void()> AfterUpgrade, AfterEquip, PressedClose;

protected:
  void Present() override {}
  void Dismiss() override {}
  void OnBackPressed() override {
    if (PressedClose) PressedClose();
  }

private:
  void UpgradeItem();
  void EquipItem();
  void ShowTapToConfirm(bool isWaiting);
  std::string PreviewOf(const MetagameItem& item) const;

  const ViewControllerFactory& _screens;
  const SharedObjects& _shared;
  std::string _itemKey, _charId, _selectedEquippedItemKey;
  bool _inTapToConfirmUpgrade = false;
};

}  // namespace Skelder
