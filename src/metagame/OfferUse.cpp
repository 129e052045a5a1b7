#include "metagame/OfferUse.h"

#include <algorithm>

namespace Skelder {

bool IsOfUse(const ShopProduct& offer, const MetagameStoreConfig& store,
             const MetagameInventoryCache& inventory, const MetagameItemCache& items) {
  // The list says which characters are sold as new. The daily offers aren't on it.
  const auto listed = std::ranges::find_if(
      store.FirstOffers, [&](const auto& each) { return each.first.ItemKey == offer.ItemKey; });
  for (size_t i = 0; i < offer.Rewards.size(); i++) {
    const Reward& reward = offer.Rewards[i];
    if (reward.Category == RewardCategory::Item && items.RoomFor(reward.Type) < reward.Amount) return false;
    if (reward.Category == RewardCategory::Character && inventory.HasCharacter(reward.Type) &&
        listed != store.FirstOffers.end() && i < listed->first.Rewards.size() &&
        listed->first.Rewards[i].Type == "new")
      return false;
  }
  return true;
}

}  // namespace Skelder
