/*
 * Sorts the game's items for one character and works out the swaps towards its best loadout. Both
 * functions start from the configured keys and look up ownership in the cache. They only return
 * results: BestItems tries its swaps on a copy, and the caller has to apply them in the same
 * order.
 */
#include "screens/characters/LoadoutItems.h"

#include <algorithm>
#include <tuple>

#include "engine/World.h"
#include "metagame/MetagameItemCache.h"
#include "metagame/MetagameLoadoutCache.h"
#include "metagame/MetagameUtil.h"

namespace Skelder {

std::vector<ItemPlace> SortItems(const MetagameItemConfig& config, const MetagameItemCache& owned,
                                 const MetagameLoadout& loadout, const std::string& charId,
                                 int32_t playerLeague) {
  std::vector<ItemPlace> items;
  for (const std::string& key : config.Keys()) {
    ItemPlace item{key};
    item.IsEquipped = std::ranges::count(loadout.ItemKeys, key) > 0;
    item.IsUsable = config.IsAllowedToUse(key, charId);
    if (!owned.HasItem(key)) {
      item.Group = ItemGroup::NotFound;
      // An item that isn't owned never counts as equipped, even if the loadout names it.
      item.IsEquipped = false;
      if (const int32_t league = config.GetLeague(key); league > playerLeague) item.UnlockLeague = league;
    } else if (!item.IsUsable) {
      item.Group = ItemGroup::CantEquip;
    }
    items.push_back(std::move(item));
  }
  // Equipped items come first, and items that a higher league unlocks come last.
  std::ranges::stable_sort(items, {}, [&](const ItemPlace& item) {
    // Tuples compare from left to right, and false sorts before true, hence the negated
    // IsEquipped. The negated rarity puts higher values first. Items that are equal in everything
    // keep the order of the configured keys.
    return std::tuple(item.Group, !item.IsEquipped, item.UnlockLeague > 0,
                      -static_cast<int>(config.GetRarity(item.Key)), config.GetLeague(item.Key));
  });
  return items;
}

std::vector<ItemSwap> BestItems(const MetagameItemConfig& config, const MetagameItemCache& owned,
                                const MetagameLoadout& loadout) {
  std::vector<const MetagameItem*> best;
  for (const std::string& key : config.Keys())
    if (owned.HasItem(key) && config.IsAllowedToUse(key, loadout.CharId)) best.push_back(&owned.GetItem(key));
  // Descending by level, then rarity: a level 5 item precedes a rarer one of level 4.
  std::ranges::stable_sort(best, std::greater{},
                           [](const MetagameItem* item) { return std::pair(item->Level, item->Rarity); });
  const auto size = static_cast<size_t>(config.LoadoutSize());
  if (best.size() > size) best.resize(size);

  // If an item is already equipped in another slot, it stays there.
  std::vector<ItemSwap> swaps;
  MetagameLoadout changed = loadout;
  // One pass may push out an item that belongs to the best. With X, A equipped and A, B best, the
  // first pass skips A and replaces it with B; the second replaces X with A.
  for (size_t round = 0; round < size; round++) {
    for (size_t slot = 0; slot < best.size(); slot++) {
      // A slot beyond the end of the loadout is free, which an empty `from` expresses.
      const std::string from = slot < changed.ItemKeys.size() ? changed.ItemKeys[slot] : "";
      const std::string& to = best[slot]->Key;
      if (std::ranges::count(changed.ItemKeys, to)) continue;
      changed.Swap(from, to);
      swaps.push_back({from, to});
    }
  }
  return swaps;
}

std::string DescribeItem(const World& world, const MetagameItemConfig& config, const std::string& itemKey,
                         int32_t level) {
  const auto* texts = world.FindService<LocalizationManager>();
  // Without a localization service in this world, the description is empty.
  return texts ? MetagameUtil::ItemDescription(*texts, config, itemKey, level) : "";
}

}  // namespace Skelder
