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

// Makes the clients that change the player's state. They all use the same queue and the same caches. Each
// call makes a new client, with two exceptions that live as long as the run: the friends' client listens to
// pushes, and the shop's client listens to the store.
//
// Needs the world's PlayerPreferencesVolatile, and everything that AddDeviceServices adds.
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
  // Made for one matchmaking screen, because it listens to pushes for as long as it lives.
  std::unique_ptr<MatchmakingClient> GetMatchmakingClient() const {
    return std::make_unique<MatchmakingClient>(Game, Queue, Caches.PlayerCache, Client);
  }

  // Connects anew, which loads the player's state from the backend. Outside a match, the player sees the
  // message of a lost connection for a moment, so only call this there if something would be lost otherwise.
  void LoadAnew() const { Client.ForceDisconnect(); }

  World& Game;
  IMetagameClient& Client;
  MetagameClientQueue& Queue;
  const MetagameCacheCollection Caches;
  const std::shared_ptr<MetagameConfigCollection> Config;
  MatchInfo MatchToRejoin;  // set by the login

private:
  const std::unique_ptr<StoreKit> _store;
  const std::unique_ptr<MetagameShopClient> _shopClient;
  const std::unique_ptr<MetagameFriendsClient> _friendsClient;
  const std::unique_ptr<SaleReports> _saleReports;
};

// Adds the services of the device's own libraries to the game. For the store and the social network, these
// are replacements for developers.
void AddDeviceServices(World& game, Preferences& preferences);

}  // namespace Skelder
