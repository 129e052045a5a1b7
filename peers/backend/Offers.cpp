#include "Offers.h"

#include <algorithm>

#include "protocol/config_game_info.pb.h"

namespace Skelder {

namespace {

constexpr int64_t SecondsPerDay = 24 * 60 * 60;

void SetProduct(protos::DataOffer& offer, const std::string& id, const std::string& key,
                const Rewards& rewards, const BuyInfo& price) {
  auto& product = *offer.mutable_product();
  product.set_id(id);
  product.set_key(key);
  for (const Reward& reward : rewards) Write(reward, *product.add_rewards());
  product.mutable_buyinfo()->set_type(price.Type);
  product.mutable_buyinfo()->set_info(price.Info);
  product.mutable_buyinfo()->set_price(static_cast<uint32_t>(price.Price));
}

template <class T>
const T& Pick(const std::vector<T>& candidates, Random& draws) {
  return candidates[static_cast<size_t>(draws.Range(0, static_cast<int32_t>(candidates.size())))];
}

// Returns everything that a reward of this type can be: "new" and "owned" characters, "any" item, or the type
// itself.
std::vector<std::string> Candidates(const PlayerCaches& player, const Reward& reward) {
  std::vector<std::string> found;
  if (reward.Category == RewardCategory::Item && reward.Type == "any") {
    for (const std::string& key : player.Config.ItemConfig.Keys())
      if (player.Config.ItemConfig.GetLeague(key) <= player.Player.League) found.push_back(key);
  } else if (reward.Category == RewardCategory::Character && reward.Type == "owned") {
    for (const MetagameCharacter& character : player.Inventory.Characters) found.push_back(character.Id);
  } else if (reward.Category == RewardCategory::Character && reward.Type == "new") {
    for (const auto& [league, characters] : player.Config.CharacterConfig.GetCharsOrderedByLeague())
      for (const auto* character : characters)
        if (league <= player.Player.League && !player.Inventory.HasCharacter(character->id()))
          found.push_back(character->id());
  } else {
    found.push_back(reward.Type);
  }
  return found;
}

// Offers some cards for gold, for an item that the player's league has unlocked or a character that the
// player owns.
std::pair<Reward, BuyInfo> DailyOffer(const PlayerCaches& player, int32_t slot, Random& draws) {
  constexpr int32_t GoldPerCard[] = {20, 20, 60, 200, 200, 200};  // by rarity
  Reward reward{slot % 2 == 1 ? RewardCategory::Item : RewardCategory::Character, "", draws.Range(2, 6), ""};
  reward.Type = slot % 2 == 1 ? "any" : "owned";
  auto candidates = Candidates(player, reward);
  if (candidates.empty()) {
    reward.Category = RewardCategory::Character;
    reward.Type = "owned";
    candidates = Candidates(player, reward);
  }
  reward.Type = reward.Key = Pick(candidates, draws);
  const MetagameRarityType rarity = reward.Category == RewardCategory::Item
                                        ? player.Config.ItemConfig.GetRarity(reward.Type)
                                        : player.Config.CharacterConfig.GetCharRarity(reward.Type);
  const auto level = std::min(static_cast<size_t>(rarity), std::size(GoldPerCard) - 1);
  return {reward, {"soft", "", reward.Amount * GoldPerCard[level]}};
}

// Adds the first offer of the day from the list, or the next one that contains something for this player.
void AddFirstOffer(protos::DataOfferBundle& bundle, const PlayerCaches& player, int64_t day, Random& draws) {
  const auto& list = player.Config.StoreConfig.FirstOffers;
  for (size_t i = 0; i < list.size(); i++) {
    const auto& [product, value] = list[(static_cast<size_t>(day) + i) % list.size()];
    Rewards rewards = product.Rewards;
    const bool isFilled = !rewards.empty() && std::ranges::all_of(rewards, [&](Reward& reward) {
      const auto candidates = Candidates(player, reward);
      if (!candidates.empty()) reward.Type = Pick(candidates, draws);
      return !candidates.empty();
    });
    if (!isFilled || !product.BuyInfo) continue;
    auto& offer = *bundle.add_offers();
    offer.set_section("primary");
    offer.set_value(static_cast<uint32_t>(value));
    return SetProduct(offer, std::to_string(day) + "_primary", product.ItemKey, rewards, *product.BuyInfo);
  }
}

}  // namespace

protos::DataOfferBundle MakeOffers(const PlayerCaches& player, int64_t now, Random& draws) {
  const int64_t day = now / SecondsPerDay;
  const std::string prefix = std::to_string(day) + "_";
  protos::DataOfferBundle bundle;
  bundle.set_expiration(static_cast<uint64_t>((day + 1) * SecondsPerDay));

  AddFirstOffer(bundle, player, day, draws);
  const MetagameStoreConfig& store = player.Config.StoreConfig;
  for (int32_t slot = 0; slot < store.GetMaxDailyOfferSlots(); slot++) {
    if (store.GetUnlockLeagueForSlot(slot) > player.Player.League) break;
    auto& offer = *bundle.add_offers();
    offer.set_section("daily");
    const std::string id = prefix + std::to_string(slot);
    if (slot == 0) {
      SetProduct(offer, id, "gold_1000", {{RewardCategory::Currency, "soft", 100, "gold_1000"}},
                 {"soft", "", 0});
    } else {
      const auto [reward, price] = DailyOffer(player, slot, draws);
      SetProduct(offer, id, reward.Key, {reward}, price);
    }
  }
  return bundle;
}

void RenewOffers(protos::DataOfferBundle& offers, const PlayerCaches& player, int64_t now, Random& draws) {
  if (std::cmp_greater(offers.expiration(), now)) return;
  protos::DataOfferBundle renewed = MakeOffers(player, now, draws);
  if (offers.has_ended()) *renewed.mutable_ended() = offers.ended();
  for (const auto& offer : offers.offers())
    if (!offer.product().buyinfo().info().empty()) *renewed.mutable_ended() = offer;
  offers = std::move(renewed);
}

}  // namespace Skelder
