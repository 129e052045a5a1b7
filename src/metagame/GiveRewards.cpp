#include "metagame/GiveRewards.h"

#include "metagame/MetagameItemClient.h"

namespace Skelder {

EarnedRewards GiveRewards(MetagameClientQueue& queue, const MetagameCacheCollection& caches, Rewards rewards,
                          const ShopCurrency& price) {
  EarnedRewards earned;
  std::vector<MetagameCharacter> characters;
  for (const Reward& reward : RewardsOf(rewards, RewardCategory::Character)) {
    const bool isNew = !caches.InventoryCache->HasCharacter(reward.Type);
    if (isNew && std::ranges::find(earned.NewCharacters, reward.Type) == earned.NewCharacters.end())
      earned.NewCharacters.push_back(reward.Type);
    characters.push_back(MetagameCharacter::CreateNewMetagameCharacter(reward.Type, reward.Amount));
  }
  const Rewards items = RewardsOf(rewards, RewardCategory::Item);
  for (const Reward& reward : items) {
    if (!caches.ItemCache->HasItem(reward.Type)) earned.NewItems.push_back(reward.Type);
    caches.ItemCache->AddItem(reward.Type, reward.Amount, &reward == &items.back());
  }

  caches.ChestCache->AddShopChests(rewards);
  caches.PlayerCache->EarnGems(GetGemRewards(rewards) - price.Gems);
  caches.PlayerCache->EarnGold(GetGoldRewards(rewards) - price.Gold);
  if (!characters.empty()) caches.InventoryCache->EarnCharacters(characters);
  for (const std::string& charId : earned.NewCharacters)
    caches.LoadoutCache->AddLoadout(MetagameLoadoutCache::OptimistLoadoutId, charId);
  if (caches.LoadoutCache->ShouldRefreshLoadouts()) MetagameItemClient(queue, caches).GetLoadouts();
  earned.Rewards = std::move(rewards);
  return earned;
}

}  // namespace Skelder
