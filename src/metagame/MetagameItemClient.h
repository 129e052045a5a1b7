#pragma once

#include "metagame/MetagameCacheCollection.h"
#include "metagame/MetagameClientQueue.h"

namespace Skelder {

// Changes the player's items and loadouts, first on the device, then with a request to the backend.
class MetagameItemClient {
public:
  MetagameItemClient(MetagameClientQueue& queue, const MetagameCacheCollection& caches)
      : _queue(queue),
        _player(caches.PlayerCache),
        _items(caches.ItemCache),
        _loadouts(caches.LoadoutCache) {}

  // Replaces the loadouts with those of the backend.
  void GetLoadouts(Done success = {}, CodeCallback failure = {}) const;
  void UpgradeItemLevel(const std::string& itemKey, int32_t goldCost, Done success = {},
                        CodeCallback failure = {}) const;
  // With an empty `fromItemKey`, the item goes into a free slot.
  void SwapLoadoutItem(const std::string& loadoutId, const std::string& fromItemKey,
                       const std::string& toItemKey, Done success = {}, CodeCallback failure = {}) const;
  void MarkNotNew(const std::string& itemKey) const;
  // A cheat for testers.
  void UnlockAllItems(Done success = {}, CodeCallback failure = {}) const;

private:
  MetagameClientQueue& _queue;
  std::shared_ptr<MetagamePlayerCache> _player;
  std::shared_ptr<MetagameItemCache> _items;
  std::shared_ptr<MetagameLoadoutCache> _loadouts;
};

}  // namespace Skelder
