#pragma once

#include <vector>

#include "characters/Hold.h"
#include "engine/Ref.h"
#include "match/GameObjectFactory.h"
#include "match/MatchSpawner.h"
#include "skills/drops/MatchDrops.h"

namespace Skelder {

class LandingController;
class MatchRefereeHolder;
class World;

// Creates what the match server puts into the arena, and decides where. Made once the arena is there. What a
// family of objects adds to a match, it adds here by one call.
class MatchSpawnerServer final : public IMatchSpawner {
public:
  MatchSpawnerServer(World& world, GameObjectFactory& objects, MatchRefereeHolder& refereeHolder);

  // Spawns the referee and the landing map.
  void SpawnInitialObjects(GameNetworkPrefabType referee);

  SceneObject& SpawnRealPlayer(const protos::GetPlayerProfileAnswer& profile) override;
  SceneObject* SpawnPlayerSpectator() override;
  void SpawnRedZone(Tick startTick) override;
  void MoveRedZoneStart(Tick startTick) override;
  SceneObject* SpawnBot(const BotWish& wish) override;
  void EndLobby() override { _safeInLobby.clear(); }
  void SpawnDroppables() override;
  std::vector<SceneObject*> SpawnGuards(int32_t averagePlayerTrophies) override;
  void WakeBot(SceneObject& bot) override;

private:
  World& _world;
  GameObjectFactory& _objects;
  MatchRefereeHolder& _refereeHolder;
  const bool _isOnboardingMatch;
  std::vector<Vec3> _lobbyAreas, _botSpawnPoints;
  // Players and bots stand together there, and nobody shall lose the match before it starts.
  std::vector<Hold> _safeInLobby;
  size_t _playergroundPlayersCount = 0, _botsCount = 0;
  UniqueDrop _unique;
  Ref<LandingController> _landingController;
};

}  // namespace Skelder
