#pragma once

#include <optional>

#include "screens/characters/LoadoutItems.h"
#include "screens/characters/SelectionMenuView.h"
#include "screens/lobby/LoadoutItemCell.h"

namespace Skelder {

class LoadoutItemPopupViewController;

// Lets the player select, try and upgrade characters, and choose their items.
class SelectionMenuViewController final : public MenuViewController<SelectionMenuView> {
public:
  explicit SelectionMenuViewController(const ViewControllerFactory& screens)
      : ViewControllerOf(screens.View<"ui/SelectionMenuView">(), screens, SelectionMenu) {}
  // Selects the character in the middle first.
  void OpenMainMenu() override;
  void Destroy() override;

protected:
  void Present() override;
  void Dismiss() override;
  void SetupView() override;
  void OnBackPressed() override;

private:
  // The character in the middle of the ring
  void OnCharSelected(const CharacterObject& character);
  const MetagameCharacter* Owned() const;  // null if the player doesn't own it
  void ShowCharacter();
  void ShowStats();
  CharState StateOf(const CharacterObject& character) const;
  void OnInventoryCacheChanged();
  void ChangePlayerChar();
  void OpenRanking();
  void GoToPractice();

  // Upgrades. The first tap asks, and a second tap on the same button pays.
  void UpgradeCharPressed();
  void SetTapToConfirm(bool isWaiting);
  void BuyMissingGold(int32_t cost);
  void DoUpgrade(int32_t cost);
  void CheckTutorial();

  // Its items
  MetagameLoadout Loadout() const;
  void SetupLoadout(bool hide);
  void ShowLoadout();
  void SelectSlot(std::optional<size_t> slot);
  void OnEquippedItemCellClick(size_t slot);
  void AutoEquipItems();
  void OnItemsChanged();

  // The list of all items
  void RefreshItems();  // updates the list if it is visible and something has changed
  void LoadoutUpdateCellsPool();
  void SetupItemCell(size_t index);
  void LoadoutItemCellPressed(size_t index);
  void OnEquipped();
  void OnItemPopupClosed();
  void CloseItemPopup();

  const CharacterObject* _selectedChar = nullptr;
  bool _inTapToConfirmUpgrade = false, _onTutorial = false;

  std::optional<size_t> _slot;  // the slot that will be changed
  std::vector<ItemPlace> _items;
  std::vector<Ref<LoadoutItemCell>> _itemCells;  // a cell for each item
  bool _shouldUpdateItemCells = true;
  std::string _openItem;  // the item whose popup is open
  std::shared_ptr<LoadoutItemPopupViewController> _itemPopup;

  Connection _inventoryChanged, _loadoutsChanged, _itemsChanged;
};

}  // namespace Skelder
