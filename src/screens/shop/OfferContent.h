#pragma once

#include "metagame/MetagameConfigCollection.h"

namespace Skelder {

// What a player who is short of gold or gems can do about it.
struct OfferContent {
  enum class Way {
    None,      // nothing is missing
    Exchange,  // gems for the missing gold
    Packs      // of gems, for money
  };
  Way Offered = Way::None;
  int32_t Gems = 0;         // that the exchange costs, or that the packs should cover
  int32_t MissingGold = 0;  // also when only packs can help: gold is bought with their gems
  bool operator==(const OfferContent&) const = default;
};

inline OfferContent FindOfferContent(const ShopCurrency& price, const ShopCurrency& owned,
                                     const MetagamePlayerConfig& config) {
  using enum OfferContent::Way;
  if (const int32_t missingGold = price.Gold - owned.Gold; missingGold > 0) {
    // The packs cover the whole exchange, so that a small one never leaves the player short again.
    const int32_t cost = config.GetGemsNeedForMissingGold(missingGold);
    return {owned.Gems >= cost ? Exchange : Packs, cost, missingGold};
  }
  if (const int32_t missingGems = price.Gems - owned.Gems; missingGems > 0) return {Packs, missingGems, 0};
  return {};
}

}  // namespace Skelder
