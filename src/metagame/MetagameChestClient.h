#pragma once

#include "metagame/GiveRewards.h"

namespace Skelder {

// The contents of an opened chest, which already belong to the player.
struct MetagameChestContent : EarnedRewards {
  std::string ChestType;
};

class MetagameChestClient {
public:
  using Opened = std::function<void(const MetagameChestContent&)>;

  MetagameChestClient(MetagameClientQueue& queue, const MetagameCacheCollection& caches)
      : _queue(queue), _caches(caches) {}

  // Only one chest can be unlocking at a time.
  void UnlockMatchChest(int32_t chestId, Done success = {}, CodeCallback failure = {}) const;
  // `gemCost` is the price for the remaining time, or 0 if the time is over. If the backend refuses, the
  // connection is dropped, and the reload restores chest and gems.
  void OpenMatchChest(int32_t chestId, const std::string& chestType, int32_t gemCost, Opened success = {},
                      CodeCallback failure = {}) const;
  // Opens the first of the ShopChests, which has this type.
  void OpenShopChest(const std::string& chestType, Opened success = {}, CodeCallback failure = {}) const;

private:
  using OpenRoute = MetagameRoute<protos::OpenChestArgs, protos::OpenChestAnswer>;
  void Open(const OpenRoute& route, const protos::OpenChestArgs& args, const std::string& chestType,
            Opened success, CodeCallback failure) const;

  MetagameClientQueue& _queue;
  MetagameCacheCollection _caches;
};

}  // namespace Skelder
