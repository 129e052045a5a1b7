#pragma once

#include <memory>

#include "characters/MainPlayerHolder.h"
#include "match/MatchRefereeHolder.h"
#include "match/MatchSpawnerServer.h"
#include "match/client/MatchSpawnerClient.h"
#include "net/MockClusterServer.h"

namespace Skelder {

class GameConfig;

// A match inside this process, which is its server and its one client at once. Made before its arena is
// loaded, whose objects join the match as they start.
class LocalMatch {
public:
  LocalMatch(World& world, std::shared_ptr<GameConfig> config, const LocalPlayer& player);
  ~LocalMatch();

  // Once the arena is the active scene: lets the player in.
  void Begin();

  // Somebody else who walks about, near a place.
  void AddStroller(const std::string& character, Vec3 near);

  // Whom this client shows; nobody until the match has let the player in.
  MainPlayerHolder MainPlayer;
  MatchSpawnerClient Spawner;

private:
  World& _world;
  std::shared_ptr<GameConfig> _config;
  std::shared_ptr<MatchRefereeHolder> _refereeHolder;
  std::unique_ptr<MatchSpawnerServer> _spawnerServer;
};

}  // namespace Skelder
