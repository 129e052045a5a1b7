#pragma once

#include "metagame/MetagameInventoryCache.h"
#include "metagame/MetagameItemCache.h"

namespace Skelder {

// Whether the player can use everything that an offer gives. Since it was made, the player may have found the
// character that it sells as new, or nearly all cards of its item.
bool IsOfUse(const ShopProduct& offer, const MetagameStoreConfig& store,
             const MetagameInventoryCache& inventory, const MetagameItemCache& items);

}  // namespace Skelder
