#pragma once

#include "metagame/MetagamePlayerClient.h"

namespace Skelder {

// Makes the clients of the player's state over the one queue and the same caches. A new one each time: they
// hold nothing of their own.
class MetagameClientFactory {
public:
  MetagameClientFactory(IMetagameClient& client, MetagameClientQueue& queue, MetagameCacheCollection caches,
                        std::shared_ptr<MetagameConfigCollection> config)
      : Client(client), Queue(queue), Caches(std::move(caches)), Config(std::move(config)) {
    Queue.ResumeRequests();  // the caches are filled
  }

  MetagamePlayerClient GetPlayerClient() const { return {Queue, Caches.PlayerCache, Caches.InventoryCache}; }
  MetagameInventoryClient GetInventoryClient() const {
    return {Queue, Caches.PlayerCache, Caches.InventoryCache};
  }
  MetagameTrophyRoadClient GetTrophyRoadClient() const { return MetagameTrophyRoadClient(Queue); }

  IMetagameClient& Client;
  MetagameClientQueue& Queue;
  const MetagameCacheCollection Caches;
  const std::shared_ptr<MetagameConfigCollection> Config;
};

}  // namespace Skelder
