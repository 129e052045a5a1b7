#pragma once

#include <string>
#include <vector>

#include "metagame/MetagameConfigCollection.h"

namespace Skelder {

class MetagameItemCache;
class World;
struct MetagameLoadout;

// Which items a character sees in which grid, and which ones suit it best.
enum class ItemGroup { Collected, CantEquip, NotFound };

struct ItemPlace {
  std::string Key;
  ItemGroup Group = ItemGroup::Collected;
  bool IsEquipped = false;
  bool IsUsable = true;      // by this character
  int32_t UnlockLeague = 0;  // which the player hasn't reached; 0 for all others
  bool operator==(const ItemPlace&) const = default;
};

// Every item of the game once. The rarest come first, and of one rarity those of the lowest league.
std::vector<ItemPlace> SortItems(const MetagameItemConfig& config, const MetagameItemCache& owned,
                                 const MetagameLoadout& loadout, const std::string& charId,
                                 int32_t playerLeague);

// The exchanges that put the best items into the loadout: of the highest level, and then the rarest. An empty
// `From` takes a free slot.
struct ItemSwap {
  std::string From, To;
  bool operator==(const ItemSwap&) const = default;
};
std::vector<ItemSwap> BestItems(const MetagameItemConfig& config, const MetagameItemCache& owned,
                                const MetagameLoadout& loadout);

// What the item does at that level, in the player's language.
std::string DescribeItem(const World& world, const MetagameItemConfig& config, const std::string& itemKey,
                         int32_t level);

}  // namespace Skelder
