#pragma once

#include <string>
#include <vector>

#include "metagame/MetagameCacheCollection.h"
#include "metagame/MetagameClientQueue.h"

namespace Skelder {

// Rewards that the player owns already, and which of them are new.
struct EarnedRewards {
  Skelder::Rewards Rewards;
  std::vector<std::string> NewCharacters, NewItems;
};

// Gives the player everything that was bought, won, claimed or found in a chest, and takes the price of what
// was bought. Only the device's copy changes: the backend does the same with the request that led here.
// Chests among the rewards are left to whoever opens them.
EarnedRewards GiveRewards(MetagameClientQueue& queue, const MetagameCacheCollection& caches, Rewards rewards,
                          const ShopCurrency& price = {});

}  // namespace Skelder
