#pragma once

#include "metagame/MatchmakingClient.h"
#include "metagame/MetagameChestClient.h"
#include "metagame/MetagameFriendsClient.h"
#include "metagame/MetagameItemClient.h"
#include "metagame/MetagamePlayerClient.h"
#include "metagame/MetagameRankingClient.h"
#include "metagame/MetagameShopClient.h"
#include "metagame/SaleReports.h"

namespace Skelder {

// Makes the clients of the player's state over the one queue and the same caches. A new one each time, but
// for two that last as long as the run: the friends' client listens to pushes, the shop's to the store.
//
// Needs the world's PlayerPreferencesVolatile, and what AddDeviceServices adds.
class MetagameClientFactory {
public:
  MetagameClientFactory(World& game, IMetagameClient& client, MetagameClientQueue& queue,
                        MetagameCacheCollection caches, std::shared_ptr<MetagameConfigCollection> config);

  MetagamePlayerClient GetPlayerClient() const { return {Queue, Caches.PlayerCache, Caches.InventoryCache}; }
  MetagameInventoryClient GetInventoryClient() const {
    return {Queue, Caches.PlayerCache, Caches.InventoryCache};
  }
  MetagameFriendsClient& GetFriendsClient() const { return *_friendsClient; }
  std::unique_ptr<MetagameSyncClient> GetMetagameSyncClient() const;
  MetagameChestClient GetChestClient() const { return {Queue, Caches}; }
  EarnedRewards GiveRewards(Rewards rewards, const ShopCurrency& price = {}) const {
    return Skelder::GiveRewards(Queue, Caches, std::move(rewards), price);
  }
  MetagameItemClient GetMetagameItemClient() const { return {Queue, Caches}; }
  MetagameShopClient& GetMetagameShopClient() const { return *_shopClient; }
  MetagameRankingClient GetRankingClient() const { return MetagameRankingClient(Queue); }
  MetagameTrophyRoadClient GetTrophyRoadClient() const { return MetagameTrophyRoadClient(Queue); }
  // For one matchmaking screen: it hears pushes for as long as it lives.
  std::unique_ptr<MatchmakingClient> GetMatchmakingClient() const {
    return std::make_unique<MatchmakingClient>(Game, Queue, Caches.PlayerCache, Client);
  }

  World& Game;
  IMetagameClient& Client;
  MetagameClientQueue& Queue;
  const MetagameCacheCollection Caches;
  const std::shared_ptr<MetagameConfigCollection> Config;
  MatchInfo MatchToRejoin;  // as the login has told

private:
  const std::unique_ptr<StoreKit> _store;
  const std::unique_ptr<MetagameShopClient> _shopClient;
  const std::unique_ptr<MetagameFriendsClient> _friendsClient;
  const std::unique_ptr<SaleReports> _saleReports;
};

// Adds what a device's own libraries do for the game: substitutes of developers for the store and the social
// network, and the desktop's own for the rest.
void AddDeviceServices(World& game, Preferences& preferences);

}  // namespace Skelder
