#pragma once

#include <string>
#include <vector>

#include "metagame/MetagameCacheCollection.h"
#include "metagame/MetagameClientQueue.h"

namespace Skelder {

// Rewards that already belong to the player, and which of them are new.
struct EarnedRewards {
  Skelder::Rewards Rewards;
  std::vector<std::string> NewCharacters, NewItems;
};

// Gives the player everything that was bought, won, claimed or found in a chest, and subtracts the price of a
// purchase. This changes only the device's copy: the backend does the same when it handles the request.
// Chests among the rewards wait in the cache until they are opened.
EarnedRewards GiveRewards(MetagameClientQueue& queue, const MetagameCacheCollection& caches, Rewards rewards,
                          const ShopCurrency& price = {});

}  // namespace Skelder
