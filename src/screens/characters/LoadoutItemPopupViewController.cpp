/*
 * Connects the item popup to the player's caches and carries out upgrades and equipping. Setup
 * chooses the item and character, and UpdateUi derives the whole display from the caches, so it
 * can be repeated at any time. An upgrade takes two presses, with _inTapToConfirmUpgrade
 * remembering the first, and may pass through an offer if gold is missing. After a change, the
 * owner hears of it through the callbacks.
 */
#include "screens/characters/LoadoutItemPopupViewController.h"

#include <algorithm>

#include "engine/Numbers.h"
#include "metagame/MetagameUtil.h"
#include "screens/Menus.h"
#include "screens/characters/LoadoutItems.h"
#include "ui/LocalizedText.h"

namespace Skelder {

LoadoutItemPopupViewController::LoadoutItemPopupViewController(const ViewControllerFactory& screens)
    : ViewControllerOf(screens.View<"ui/LoadoutItemPopupView">()),
      _screens(screens),
      _shared(screens.Shared) {
  _view->PressedUpgrade.ConnectForever([this] { UpgradeItem(); });
  _view->PressedUse.ConnectForever([this] { EquipItem(); });
  _view->PressedClose.ConnectForever([this] {
    if (PressedClose) PressedClose();
  });
}

void LoadoutItemPopupViewController::Setup(const std::string& itemKey, const std::string& charId) {
  // Callbacks belong to one item. The owner has to set them after this call, or they are lost.
  AfterUpgrade = AfterEquip = PressedClose = nullptr;
  _itemKey = itemKey;
  _charId = charId;
  UpdateUi();
}

void LoadoutItemPopupViewController::UpdateUi() {
  const MetagameCacheCollection& caches = _shared.Clients.Caches;
  const MetagameItemConfig& config = _shared.Clients.Config->ItemConfig;
  const CharactersConfigObject& characters = _shared.GameConfig->CharactersConfig;
  const World& world = _view->GetWorld();

  const bool isOwned = caches.ItemCache->HasItem(_itemKey);
  // An item that isn't owned has no level in the cache, so its description uses the lowest level
  // that it can have.
  const int32_t level =
      isOwned ? caches.ItemCache->GetItem(_itemKey).Level : config.GetMinLevelByKey(_itemKey);
  _view->Setup(Localized(world, MetagameItem{.Key = _itemKey}.LocKeyName()),
               DescribeItem(world, config, _itemKey, level));
  // The view's Setup has just removed the preview, so the flag must follow. Otherwise the next
  // press would pay without a visible question.
  _inTapToConfirmUpgrade = false;
  _view->ItemCell().Setup(_shared.Data.MetagameItems->GetItemSprite(_itemKey), config.GetRarity(_itemKey));

  if (!isOwned) {
    const int32_t league = config.GetLeague(_itemKey);
    // In league 3, an item of league 5 shows that league, while an item of league 2 passes 0 and
    // counts as one that can be found.
    _view->ShowMissing(caches.PlayerCache->League < league ? league : 0);
    return _view->ShowCharacters({}, "");
  }
  const MetagameItem& item = caches.ItemCache->GetItem(_itemKey);
  _view->ItemCell().SetProgress(level, item.CurrentAmount, item.AmountToUpgrade);
  const MetagameLoadout loadout = caches.LoadoutCache->GetLoadoutByChar(_charId);
  const bool isWorn = std::ranges::count(loadout.ItemKeys, _itemKey) > 0;
  // Equipping needs a named loadout that doesn't contain the item yet, and a character that is
  // allowed to use it.
  _view->ShowOwned({item.UpgradeGoldCost, level >= item.MaxLevel, item.CurrentAmount >= item.AmountToUpgrade},
                   loadout.IsNamed() && !isWorn && config.IsAllowedToUse(_itemKey, _charId));
  std::vector<std::string> icons;
  for (const std::string& character : config.GetCharWhitelist(_itemKey))
    if (characters.IsEnabled(character)) icons.push_back(characters.GetCharIcon(character));
  _view->ShowCharacters(icons, characters.GetCharIcon(_charId));
}

std::string LoadoutItemPopupViewController::PreviewOf(const MetagameItem& item) const {
  const MetagameItemConfig& config = _shared.Clients.Config->ItemConfig;
  // Rounds the difference, not the two bonuses: 10.4 and 12 give 1.6, shown as "+2". A negative
  // number brings its own sign, and 0 has none.
  const int32_t gain = RoundHalfEven(MetagameUtil::ItemBonus(config, item.Key, item.Level + 1) -
                                     MetagameUtil::ItemBonus(config, item.Key, item.Level));
  return (gain > 0 ? "+" : "") + std::to_string(gain);
}

void LoadoutItemPopupViewController::ShowTapToConfirm(bool isWaiting) {
  _inTapToConfirmUpgrade = isWaiting;
  // The guard restarts in both directions, because the meaning of the button changes each time.
  _view->GuardUpgrade();
  _view->SetTapToConfirm(isWaiting ? PreviewOf(_shared.Clients.Caches.ItemCache->GetItem(_itemKey)) : "");
}

// Runs for the first press, for the confirming press and again after a successful offer. The
// checks are repeated each time, since the caches may have changed in between.
void LoadoutItemPopupViewController::UpgradeItem() {
  const MetagameCacheCollection& caches = _shared.Clients.Caches;
  if (!caches.ItemCache->HasItem(_itemKey)) return;
  const MetagameItem& item = caches.ItemCache->GetItem(_itemKey);
  if (item.CurrentAmount < item.AmountToUpgrade) return _shared.Wireframe.ShowMessage("not_enough_items");
  if (!_inTapToConfirmUpgrade) return ShowTapToConfirm(true);
  // Remember these, because the call below changes the caches.
  const int32_t cost = item.UpgradeGoldCost, level = item.Level;
  if (caches.PlayerCache->Gold < cost) {
    MissingCurrency missing{.Location = "upgradeItem", .PriceGold = cost};
    // The flag is still set here, so the retry upgrades without another press, unless UpdateUi has
    // reset it meanwhile. The weak pointer lets the offer outlive this controller without calling
    // into it.
    missing.Success = [self = std::weak_ptr(shared_from_this()), this] {
      if (self.lock()) UpgradeItem();
    };
    return _screens.OpenOver(*this, OfferPopup, std::move(missing));
  }
  ShowTapToConfirm(false);
  // The callback holds its own copies of the key and cost and doesn't use this controller, which
  // may show another item by then.
  _shared.Clients.GetMetagameItemClient().UpgradeItemLevel(
      _itemKey, cost, [&analytics = _shared.Analytics, key = _itemKey, cost] {
        analytics.UpgradeItem(key, cost);
        analytics.SoftVariation(-cost);
      });
  UpdateUi();
  // Uses the remembered level: an item that was at level 4 is celebrated as 4 to 5.
  _view->PlayUpgradeItemAnimation(level, level + 1, _shared.Data.MetagameItems->GetItemSprite(_itemKey));
  if (AfterUpgrade) AfterUpgrade();
}

void LoadoutItemPopupViewController::EquipItem() {
  const auto loadouts = _shared.Clients.Caches.LoadoutCache;
  // A copy, so that the callback can report the items before and after the swap.
  const MetagameLoadout before = loadouts->GetLoadoutByChar(_charId);
  if (!before.IsNamed()) return;
  _shared.Clients.GetMetagameItemClient().SwapLoadoutItem(
      before.LoadoutId, _selectedEquippedItemKey, _itemKey,
      [&analytics = _shared.Analytics, loadouts, before] {
        analytics.ChangedItemOnLoadout(before.CharId, before.ItemKeys,
                                       loadouts->GetLoadoutByChar(before.CharId).ItemKeys);
      });
  // The callback may call Setup, which clears AfterEquip. Calling a copy keeps the running
  // function alive.
  if (const auto afterEquip = AfterEquip) afterEquip();
}

}  // namespace Skelder
