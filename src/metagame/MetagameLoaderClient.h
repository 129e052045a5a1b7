#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/World.h"
#include "metagame/MetagameCacheCollection.h"
#include "metagame/MetagameConfigClient.h"
#include "metagame/MetagameLoginClient.h"
#include "metagame/MetagamePingClient.h"
#include "metagame/SafeClock.h"
#include "services/IAnalytics.h"

namespace Skelder {

// A match that the player hasn't left yet.
struct MatchInfo {
  std::string MatchId;  // empty if there is no such match
  std::string Address;  // in the form host:port
};

struct LoadedMetagame {
  MetagameCacheCollection Caches;
  std::shared_ptr<MetagameConfigCollection> Config;
  std::shared_ptr<SafeClock> Clock;
  MatchInfo MatchToRejoin;
};

// Logs in and fills the caches. Load creates them before the first screen. Reload refills the same caches
// after a new connection. If another load starts meanwhile, the older one has no effect.
class MetagameLoaderClient {
public:
  using Success = std::function<void(const LoadedMetagame&)>;

  // `ping` may be null.
  MetagameLoaderClient(World& world, Player& player, PlayerPreferences& preferences,
                       std::unique_ptr<MetagameLoginClient> login, std::unique_ptr<MetagamePingClient> ping,
                       std::unique_ptr<IMetagameConfigClient> config, IAnalytics& analytics);
  ~MetagameLoaderClient();

  void Load(Success success, CodeCallback failure);
  void Reload(Success success, CodeCallback failure);

private:
  struct State;
  using Config = std::unique_ptr<protos::ConfigGameInfo>;
  using Fetched = std::function<void(const protos::AuthenticatePlayerAnswer&, Config)>;

  void Fetch(Fetched success, CodeCallback failure);
  void OnAuthenticated(int attempt, const protos::AuthenticatePlayerAnswer& answer, const Fetched& success,
                       const CodeCallback& failure);
  void OnFailed(const std::string& code, const CodeCallback& failure);
  LoadedMetagame Result(const protos::AuthenticatePlayerAnswer& answer) const;

  World& _world;
  Player& _player;
  PlayerPreferences& _preferences;
  const std::unique_ptr<MetagameLoginClient> _login;
  const std::unique_ptr<MetagamePingClient> _ping;
  const std::unique_ptr<IMetagameConfigClient> _config;
  IAnalytics& _analytics;
  int _attempt = 0;
  std::shared_ptr<State> _state;
  Lifetime _lifetime;
};

}  // namespace Skelder
