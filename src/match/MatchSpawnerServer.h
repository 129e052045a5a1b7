#pragma once

#include <vector>

#include "engine/Math.h"
#include "match/MatchSpawner.h"

namespace Skelder {

class GameObjectFactory;
class MatchRefereeHolder;
class World;

// Creates what the match server puts into the arena, and decides where. Made once the arena is there.
class MatchSpawnerServer final : public IMatchSpawner {
public:
  MatchSpawnerServer(World& world, GameObjectFactory& objects, MatchRefereeHolder& refereeHolder);

  // Spawns the objects that the match begins with.
  void SpawnInitialObjects();

  SceneObject& SpawnRealPlayer(const protos::GetPlayerProfileAnswer& profile) override;
  // The zone comes with the rest of the match's flow.
  void SpawnRedZone(Tick) override {}

private:
  World& _world;
  GameObjectFactory& _objects;
  MatchRefereeHolder& _refereeHolder;
  const bool _isOnboardingMatch;
  std::vector<Vec3> _lobbyAreas;
  size_t _playergroundPlayersCount = 0;
};

}  // namespace Skelder
