#include "metagame/MetagameItemClient.h"

#include "metagame/Calls.h"
#include "protocol/default_answer.pb.h"
#include "protocol/get_loadouts_answer.pb.h"
#include "protocol/swap_loadout_items_args.pb.h"

namespace Skelder {

void MetagameItemClient::GetLoadouts(Done success, CodeCallback failure) const {
  Ask(
      _queue, Routes::GetLoadouts, Parameter(),
      [loadouts = _loadouts, success = std::move(success)](const protos::GetLoadoutsAnswer& answer) {
        loadouts->UpdateCache(answer.dataloadouts());
        if (success) success();
      },
      WithCode(std::move(failure)));
}

void MetagameItemClient::UpgradeItemLevel(const std::string& itemKey, int32_t goldCost, Done success,
                                          CodeCallback failure) const {
  _player->SpendGold(goldCost);
  _items->UpgradeItemLevel(itemKey);
  Ask(_queue, Routes::UpgradeItemLevel, Parameter(itemKey), Then(std::move(success)),
      WithCode(std::move(failure)));
}

void MetagameItemClient::SwapLoadoutItem(const std::string& loadoutId, const std::string& fromItemKey,
                                         const std::string& toItemKey, Done success,
                                         CodeCallback failure) const {
  protos::SwapLoadoutItemsArgs args;
  args.set_loadoutid(loadoutId);
  args.set_fromitemkey(fromItemKey);
  args.set_toitemkey(toItemKey);
  // Do this last: its observers may change the texts that were passed to this function.
  _loadouts->Swap(loadoutId, args.fromitemkey(), args.toitemkey());
  Ask(_queue, Routes::SwapLoadoutItems, args, Then(std::move(success)), WithCode(std::move(failure)));
}

void MetagameItemClient::MarkNotNew(const std::string& itemKey) const {
  _items->MarkNotNew(itemKey);
  Ask(_queue, Routes::MarkItemNotNew, Parameter(itemKey));
}

void MetagameItemClient::UnlockAllItems(Done success, CodeCallback failure) const {
  _items->UnlockAll();
  Ask(_queue, Routes::UnlockAllItems, Parameter(), Then(std::move(success)), WithCode(std::move(failure)));
}

}  // namespace Skelder
