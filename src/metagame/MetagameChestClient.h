#pragma once

#include "metagame/GiveRewards.h"

namespace Skelder {

// The contents of an opened chest, which the player owns by now.
struct MetagameChestContent : EarnedRewards {
  std::string ChestType;
};

class MetagameChestClient {
public:
  using Opened = std::function<void(const MetagameChestContent&)>;

  MetagameChestClient(MetagameClientQueue& queue, const MetagameCacheCollection& caches)
      : _queue(queue), _caches(caches) {}

  // One chest at a time.
  void UnlockMatchChest(int32_t chestId, Done success = {}, CodeCallback failure = {}) const;
  // `gemCost` is what the time left costs, 0 once it is over. A refusal drops the connection: the reload
  // brings chest and gems back.
  void OpenMatchChest(int32_t chestId, const std::string& chestType, int32_t gemCost, Opened success = {},
                      CodeCallback failure = {}) const;
  // The first of those that were bought.
  void OpenShopChest(const std::string& chestType, Opened success = {}, CodeCallback failure = {}) const;

private:
  using OpenRoute = MetagameRoute<protos::OpenChestArgs, protos::OpenChestAnswer>;
  void Open(const OpenRoute& route, const protos::OpenChestArgs& args, const std::string& chestType,
            Opened success, CodeCallback failure) const;

  MetagameClientQueue& _queue;
  MetagameCacheCollection _caches;
};

}  // namespace Skelder
