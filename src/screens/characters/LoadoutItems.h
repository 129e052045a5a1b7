#pragma once

#include <string>
#include <vector>

#include "metagame/MetagameConfigCollection.h"

namespace Skelder {

class MetagameItemCache;
class World;
struct MetagameLoadout;

// Decides in which list a character's items appear, and which items suit it best.
enum class ItemGroup { Collected, CantEquip, NotFound };

struct ItemPlace {
  std::string Key;
  ItemGroup Group = ItemGroup::Collected;
  bool IsEquipped = false;
  bool IsUsable = true;      // this character can wear it
  int32_t UnlockLeague = 0;  // the league that unlocks it, or 0 if the player has reached that league
  bool operator==(const ItemPlace&) const = default;
};

// Returns each item of the game once. The rarest come first, and of the same rarity those from the lowest
// league.
std::vector<ItemPlace> SortItems(const MetagameItemConfig& config, const MetagameItemCache& owned,
                                 const MetagameLoadout& loadout, const std::string& charId,
                                 int32_t playerLeague);

// The exchanges that put the best items into the loadout: those with the highest level, and of these the
// rarest. If `From` is empty, the item goes into a free slot.
struct ItemSwap {
  std::string From, To;
  bool operator==(const ItemSwap&) const = default;
};
std::vector<ItemSwap> BestItems(const MetagameItemConfig& config, const MetagameItemCache& owned,
                                const MetagameLoadout& loadout);

// Returns the item's effect at this level in the player's language.
std::string DescribeItem(const World& world, const MetagameItemConfig& config, const std::string& itemKey,
                         int32_t level);

}  // namespace Skelder
