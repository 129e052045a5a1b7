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

// Creates the objects that the match server puts into the arena, and decides where. It is made when the arena
// is loaded. Each family of objects (bots, drops, obstacles) has one function that this class calls.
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
  // Keeps players and bots invulnerable in the lobby, where they stand close together.
  std::vector<Hold> _safeInLobby;
  size_t _playergroundPlayersCount = 0, _botsCount = 0;
  UniqueDrop _unique;
  Ref<LandingController> _landingController;
};

}  // namespace Skelder
