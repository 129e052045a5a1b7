#pragma once

#include <memory>

#include "metagame/MetagameChestCache.h"
#include "metagame/MetagameFriendsCache.h"
#include "metagame/MetagameInventoryCache.h"
#include "metagame/MetagameItemCache.h"
#include "metagame/MetagameLoadoutCache.h"
#include "metagame/MetagamePlayerCache.h"
#include "metagame/MetagameShopCache.h"

namespace Skelder {

// The seven caches. All copies share them and keep alive what the caches refer to.
struct MetagameCacheCollection {
  std::shared_ptr<MetagamePlayerCache> PlayerCache;
  std::shared_ptr<MetagameInventoryCache> InventoryCache;
  std::shared_ptr<MetagameFriendsCache> FriendsCache;
  std::shared_ptr<MetagameChestCache> ChestCache;
  std::shared_ptr<MetagameShopCache> ShopCache;
  std::shared_ptr<MetagameItemCache> ItemCache;
  std::shared_ptr<MetagameLoadoutCache> LoadoutCache;
};

}  // namespace Skelder
