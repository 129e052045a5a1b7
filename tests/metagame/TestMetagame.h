#pragma once

#include <optional>

#include "FakeClient.h"
#include "TestConfig.h"
#include "core/PlayerPreferences.h"
#include "engine/World.h"
#include "metagame/MetagameClientFactory.h"

namespace Skelder {

// The caches of a player and the clients that change them. The backend's answers come from the test.
struct TestMetagame {
  explicit TestMetagame(World& game)
      : Stored(game.AddService<Preferences>()),
        Remembered(game.AddService<PlayerPreferences>(Stored)),
        Now(game.Time, 1'000'000),
        Caches{Profile,
               std::make_shared<MetagameInventoryCache>(
                   Config->CharacterConfig, &Config->TrophyRoadConfig,
                   MetagameInventoryCache::Device{Remembered, game.Effects}),
               std::make_shared<MetagameFriendsCache>(),
               std::make_shared<MetagameChestCache>(Config->ChestConfig, *Profile, Now),
               std::make_shared<MetagameShopCache>(Config->StoreConfig, Remembered),
               std::make_shared<MetagameItemCache>(Config->ItemConfig),
               std::make_shared<MetagameLoadoutCache>()} {
    game.AddService<PlayerPreferencesVolatile>();
    AddDeviceServices(game, Stored);
    Clients.emplace(game, Client, Queue, Caches, Config);
  }

  // Returns the names of all requests in their order.
  std::vector<std::string> Asked() const {
    std::vector<std::string> methods;
    for (const auto& request : Client.Requests)
      methods.push_back(request.Route.substr(request.Route.rfind('.') + 1));
    return methods;
  }

  Preferences& Stored;
  PlayerPreferences& Remembered;
  Player Account{Stored, "localhost"};
  FakeClient Client;
  MetagameClientQueue Queue{Client};
  std::shared_ptr<MetagameConfigCollection> Config =
      std::make_shared<MetagameConfigCollection>(PackagedConfig("development"));
  SafeClock Now;
  std::shared_ptr<MetagamePlayerCache> Profile =
      std::make_shared<MetagamePlayerCache>(&Account, Config->LeagueConfig, Config->TrophyRoadConfig);
  MetagameCacheCollection Caches;
  std::optional<MetagameClientFactory> Clients;
};

}  // namespace Skelder
