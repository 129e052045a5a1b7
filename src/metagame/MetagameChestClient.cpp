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
  auto& waiting = _caches.ChestCache->ShopChests;
  if (!waiting.empty()) waiting.erase(waiting.begin());
  Open(Routes::OpenShopChest, {}, chestType, std::move(success), std::move(failure));
}

void MetagameChestClient::Open(const OpenRoute& route, const protos::OpenChestArgs& args,
                               const std::string& chestType, Opened success, CodeCallback failure) const {
  Ask(
      _queue, route, args,
      [self = *this, chestType, success = std::move(success)](const protos::OpenChestAnswer& answer) {
        const EarnedRewards earned = GiveRewards(self._queue, self._caches, ToRewards(answer.rewards()));
        if (success) success({earned, chestType});
      },
      WithCode(std::move(failure)));
}

}  // namespace Skelder
