#include "metagame/MetagameChestClient.h"

#include "metagame/Calls.h"
#include "protocol/default_answer.pb.h"
#include "protocol/default_int32_args.pb.h"
#include "protocol/open_chest_answer.pb.h"
#include "protocol/open_chest_args.pb.h"

namespace Skelder {

void MetagameChestClient::UnlockMatchChest(int32_t chestId, Done success, CodeCallback failure) const {
  _caches.ChestCache->UnlockMatchChest(chestId);
  protos::DefaultInt32Args args;
  args.set_parameter(chestId);
  Ask(_queue, Routes::StartUnlocking, args, Then(std::move(success)), WithCode(std::move(failure)));
}

void MetagameChestClient::OpenMatchChest(int32_t chestId, const std::string& chestType, int32_t gemCost,
                                         Opened success, CodeCallback failure) const {
  _caches.PlayerCache->SpendGems(gemCost);
  _caches.ChestCache->OpenMatchChest(chestId);
  protos::OpenChestArgs args;
  args.set_slot(chestId);
  args.set_gems(gemCost);
  Open(Routes::OpenMatchChest, args, chestType, std::move(success), std::move(failure));
}

void MetagameChestClient::OpenShopChest(const std::string& chestType, Opened success,
                                        CodeCallback failure) const {
  Open(Routes::OpenShopChest, {}, chestType, std::move(success), std::move(failure));
}

void MetagameChestClient::Open(const OpenRoute& route, const protos::OpenChestArgs& args,
                               const std::string& chestType, Opened success, CodeCallback failure) const {
  Ask(
      _queue, route, args,
      [self = *this, chestType, success = std::move(success)](const protos::OpenChestAnswer& answer) {
        const MetagameChestContent content = self.Take(chestType, ToRewards(answer.rewards()));
        if (success) success(content);
        if (self._caches.LoadoutCache->ShouldRefreshLoadouts())
          MetagameItemClient(self._queue, self._caches).GetLoadouts();
      },
      WithCode(std::move(failure)));
}

MetagameChestContent MetagameChestClient::Take(const std::string& chestType, const Rewards& rewards) const {
  MetagameChestContent content{
      .ChestType = chestType, .Gold = GetGoldRewards(rewards), .Gems = GetGemRewards(rewards)};
  std::vector<std::string> newCharacters;
  for (const Reward& reward : RewardsOf(rewards, RewardCategory::Character)) {
    const MetagameCharacter* owned = _caches.InventoryCache->Find(reward.Type);
    if (!owned) newCharacters.push_back(reward.Type);
    auto won = owned ? *owned : MetagameCharacter::CreateNewMetagameCharacter(reward.Type, 0);
    won.Amount = reward.Amount;
    content.Characters.push_back(std::move(won));
  }
  const MetagameItem::Factory factory(_config->ItemConfig);
  for (const Reward& reward : RewardsOf(rewards, RewardCategory::Item)) {
    const bool isNew = !_caches.ItemCache->HasItem(reward.Type);
    const int32_t level = isNew ? _config->ItemConfig.GetMinLevelByKey(reward.Type)
                                : _caches.ItemCache->GetItem(reward.Type).Level;
    content.Items.push_back(factory.Create(reward.Type, reward.Amount, level, isNew));
  }

  _caches.PlayerCache->EarnGold(content.Gold);
  _caches.PlayerCache->EarnGems(content.Gems);
  _caches.InventoryCache->EarnCharacters(content.Characters);
  for (const std::string& charId : newCharacters)
    _caches.LoadoutCache->AddLoadout(MetagameLoadoutCache::OptimistLoadoutId, charId);
  for (const MetagameItem& item : content.Items) _caches.ItemCache->AddItem(item.Key, item.Amount, true);
  return content;
}

}  // namespace Skelder
