#include "Offers.h"

#include <algorithm>

namespace Skelder {

namespace {

constexpr int64_t SecondsPerDay = 24 * 60 * 60;

void SetProduct(protos::DataOffer& offer, const std::string& id, const Rewards& rewards,
                const BuyInfo& price) {
  auto& product = *offer.mutable_product();
  product.set_id(id);
  product.set_key(rewards[0].Key);
  for (const Reward& reward : rewards) Write(reward, *product.add_rewards());
  product.mutable_buyinfo()->set_type(price.Type);
  product.mutable_buyinfo()->set_info(price.Info);
  product.mutable_buyinfo()->set_price(static_cast<uint32_t>(price.Price));
}

// A few cards for gold: of an item that the league knows, or of a character that the player has.
std::pair<Reward, BuyInfo> DailyOffer(const PlayerCaches& player, int32_t slot, Random& draws) {
  constexpr int32_t GoldPerCard[] = {20, 20, 60, 200, 200, 200};  // by rarity
  std::vector<std::pair<Reward, MetagameRarityType>> candidates;
  if (slot % 2 == 1)
    for (const std::string& key : player.Config.ItemConfig.Keys())
      if (player.Config.ItemConfig.GetLeague(key) <= player.Player.League)
        candidates.push_back({{RewardCategory::Item, key, 0, key}, player.Config.ItemConfig.GetRarity(key)});
  if (candidates.empty())
    for (const MetagameCharacter& character : player.Inventory.Characters)
      candidates.push_back({{RewardCategory::Character, character.Id, 0, character.Id}, character.Rarity});
  auto [reward, rarity] =
      candidates[static_cast<size_t>(draws.Range(0, static_cast<int32_t>(candidates.size())))];
  reward.Amount = draws.Range(2, 6);
  const auto level = std::min(static_cast<size_t>(rarity), std::size(GoldPerCard) - 1);
  return {reward, {"soft", "", reward.Amount * GoldPerCard[level]}};
}

}  // namespace

protos::DataOfferBundle MakeOffers(const PlayerCaches& player, int64_t now, Random& draws) {
  const int64_t day = now / SecondsPerDay;
  const std::string prefix = std::to_string(day) + "_";
  protos::DataOfferBundle bundle;
  bundle.set_expiration(static_cast<uint64_t>((day + 1) * SecondsPerDay));

  auto& primary = *bundle.add_offers();
  primary.set_section("primary");
  primary.set_value(3);
  SetProduct(
      primary, prefix + "primary",
      {{RewardCategory::Currency, "hard", 500, "gems_600"}, {RewardCategory::Currency, "soft", 3000, ""}},
      {"sku", "com.olvane.skelder.offer5", 499});

  const MetagameStoreConfig& store = player.Config.StoreConfig;
  for (int32_t slot = 0; slot < store.GetMaxDailyOfferSlots(); slot++) {
    if (store.GetUnlockLeagueForSlot(slot) > player.Player.League) break;
    auto& offer = *bundle.add_offers();
    offer.set_section("daily");
    const std::string id = prefix + std::to_string(slot);
    if (slot == 0) {
      SetProduct(offer, id, {{RewardCategory::Currency, "soft", 100, "gold_1000"}}, {"soft", "", 0});
    } else {
      const auto [reward, price] = DailyOffer(player, slot, draws);
      SetProduct(offer, id, {reward}, price);
    }
  }
  return bundle;
}

void RenewOffers(protos::DataOfferBundle& offers, const PlayerCaches& player, int64_t now, Random& draws) {
  if (std::cmp_less_equal(offers.expiration(), now)) offers = MakeOffers(player, now, draws);
}

}  // namespace Skelder
