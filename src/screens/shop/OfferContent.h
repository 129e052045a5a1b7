#pragma once

#include "metagame/MetagameConfigCollection.h"

namespace Skelder {

// What is offered to a player who has too little gold or too few gems.
struct OfferContent {
  enum class Way {
    None,      // the player has enough
    Exchange,  // gems for the missing gold
    Packs      // packs of gems for money
  };
  Way Offered = Way::None;
  int32_t Gems = 0;         // the price of the exchange, or what the packs must contain
  int32_t MissingGold = 0;  // also set if only packs can help, whose gems then buy the gold
  bool operator==(const OfferContent&) const = default;
};

inline OfferContent FindOfferContent(const ShopCurrency& price, const ShopCurrency& owned,
                                     const MetagamePlayerConfig& config) {
  using enum OfferContent::Way;
  if (const int32_t missingGold = price.Gold - owned.Gold; missingGold > 0) {
    // The packs must cover the whole exchange. Otherwise the player would still have too little after buying
    // a small one.
    const int32_t cost = config.GetGemsNeedForMissingGold(missingGold);
    return {owned.Gems >= cost ? Exchange : Packs, cost, missingGold};
  }
  if (const int32_t missingGems = price.Gems - owned.Gems; missingGems > 0) return {Packs, missingGems, 0};
  return {};
}

}  // namespace Skelder
