#pragma once

#include <optional>

#include "screens/characters/LoadoutItems.h"
#include "screens/characters/SelectionMenuView.h"
#include "screens/lobby/LoadoutItemCell.h"

namespace Skelder {

class LoadoutItemPopupViewController;

// Lets the player choose, try and upgrade characters, and pick the items that they wear.
class SelectionMenuViewController final : public MenuViewController<SelectionMenuView> {
public:
  explicit SelectionMenuViewController(const ViewControllerFactory& screens)
      : ViewControllerOf(screens.View("SelectionMenuView"), screens, SelectionMenu) {}
  // Chooses the character in the middle.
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
  const MetagameCharacter* Owned() const;  // null when the player lacks it
  void ShowCharacter();
  void ShowStats();
  CharState StateOf(const CharacterObject& character) const;
  void OnInventoryCacheChanged();
  void ChangePlayerChar();
  void OpenRanking();
  void GoToPractice();

  // Upgrades. The first tap asks, the second one on the same button pays.
  void UpgradeCharPressed();
  void SetTapToConfirm(bool isWaiting);
  void BuyMissingGold(int32_t cost);
  void DoUpgrade(int32_t cost);
  void CheckTutorial();

  // What it wears
  MetagameLoadout Loadout() const;
  void SetupLoadout(bool hide);
  void ShowLoadout();
  void SelectSlot(std::optional<size_t> slot);
  void OnEquippedItemCellClick(size_t slot);
  void AutoEquipItems();
  void OnItemsChanged();

  // The panel with all items
  void RefreshItems();  // when they are seen and something has changed
  void LoadoutUpdateCellsPool();
  void SetupItemCell(size_t index);
  void LoadoutItemCellPressed(size_t index);
  void OnEquipped();
  void OnItemPopupClosed();
  void CloseItemPopup();

  const CharacterObject* _selectedChar = nullptr;
  bool _inTapToConfirmUpgrade = false, _onTutorial = false;

  std::optional<size_t> _slot;  // of the loadout, to be changed
  std::vector<ItemPlace> _items;
  std::vector<Ref<LoadoutItemCell>> _itemCells;  // one for each of them
  bool _shouldUpdateItemCells = true;
  std::string _openItem;  // whose popup is open
  std::shared_ptr<LoadoutItemPopupViewController> _itemPopup;

  Connection _inventoryChanged, _loadoutsChanged, _itemsChanged;
};

}  // namespace Skelder
