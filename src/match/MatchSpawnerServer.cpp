#include "match/MatchSpawnerServer.h"

#include "bots/setup/BotSpawner.h"
#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "characters/PlayerObject.h"
#include "core/CollectionExtensions.h"
#include "core/DebugOptions.h"
#include "engine/World.h"
#include "match/LandingController.h"
#include "match/MatchRefereeHolder.h"
#include "match/PhysicsHelper.h"
#include "match/RedZoneHolder.h"
#include "net/ServerSpawnController.h"
#include "skills/placed/MatchObstacles.h"

namespace Skelder {

namespace {
constexpr size_t PlayersInAnArea = 5;
constexpr float AreaRadius = 15;
}  // namespace

MatchSpawnerServer::MatchSpawnerServer(World& world, GameObjectFactory& objects,
                                       MatchRefereeHolder& refereeHolder)
    : _world(world),
      _objects(objects),
      _refereeHolder(refereeHolder),
      _isOnboardingMatch(IsOnboardingMatch(refereeHolder.MatchType())) {
  _lobbyAreas = _objects.TakeMarkers(_isOnboardingMatch ? "OnboardingPlaygroundPoints" : "PlaygroundPoints");
  if (_lobbyAreas.empty()) throw ContentError("the arena's playground has no places for players");
  CollectionExtensions::Shuffle(_lobbyAreas, world.Simulation);
  for (auto type :
       {GameNetworkPrefabType::MovementSyncController, GameNetworkPrefabType::GrassBiteController})
    ServerSpawnController::Of(world).SpawnObject(_objects.CreateNetworkObject(type));
}

void MatchSpawnerServer::SpawnInitialObjects(GameNetworkPrefabType refereeType) {
  if (!_isOnboardingMatch) _unique = ChooseUniqueDrop(_world, [](Vec3) { return true; });
  SceneObject& object = _objects.CreateNetworkObject(refereeType);
  auto& referee = *object.Get<MatchReferee>();
  _refereeHolder.SetMatchReferee(&referee);
  referee.SetupServer(*this);
  ServerSpawnController::Of(_world).SpawnObject(object);

  SceneObject& landing = _objects.CreateNetworkObject(GameNetworkPrefabType::LandingPositionController);
  _landingController = landing.Get<LandingController>();
  _landingController->SetupServer(referee, _unique.Position);
  ServerSpawnController::Of(_world).SpawnObject(landing);
  if (_isOnboardingMatch) return;
  SpawnInitialObstacles(_world);
  // Bots search these markers during the whole match.
  _objects.Create("TrapAreaPoints");
}

void MatchSpawnerServer::SpawnRedZone(Tick startTick) {
  constexpr float walkable = 3;
  auto* holder = _world.FindService<RedZoneHolder>();
  if (!holder) return;
  SceneObject& object = _objects.CreateNetworkObject(GameNetworkPrefabType::RedZoneController, {0, 0.5f, 0});
  holder->SetupNewRedZone(object);
  const Vec3 centre = PhysicsHelper::GetRandomPointWithRadiusInNavMesh(_world, walkable);
  object.Get<RedZoneController>()->SetupServer(centre, startTick, true);
  ServerSpawnController::Of(_world).SpawnObject(object);
}

void MatchSpawnerServer::MoveRedZoneStart(Tick startTick) {
  if (auto* holder = _world.FindService<RedZoneHolder>(); holder && holder->Behaviour())
    holder->Behaviour()->SetStartTick(startTick);
}

SceneObject& MatchSpawnerServer::SpawnRealPlayer(const protos::GetPlayerProfileAnswer& answer) {
  PlayerProfile profile(answer);
  // Players arrive in groups. Each group starts in another area.
  _playergroundPlayersCount++;
  Vec3 area = _lobbyAreas[_playergroundPlayersCount / PlayersInAnArea % _lobbyAreas.size()];
  Vec3 place = PhysicsHelper::GetRandomPointInPlane(_world, area, _isOnboardingMatch ? 0 : AreaRadius);
  SceneObject& player = _objects.CreateLobbyPlayer(std::move(profile), place);
  InjectGameplayAttributes(player);
  auto& health = *player.Get<HealthController>();
  if (DebugOptions::Of(_world).FullLife) health.SetInvincible(true);
  _safeInLobby.push_back(health.HoldInvincible());
  return player;
}

SceneObject* MatchSpawnerServer::SpawnPlayerSpectator() {
  return &_objects.CreateNetworkObject(GameNetworkPrefabType::SpectatorController,
                                       PhysicsHelper::GetRandomPointInPlane(_world));
}

// Bots, guards and drops

SceneObject* MatchSpawnerServer::SpawnBot(const BotWish& wish) {
  if (_botSpawnPoints.empty()) {
    _botSpawnPoints = _objects.TakeMarkers("PlayerSpawnPoints");
    if (_botSpawnPoints.empty()) throw ContentError("the arena has no places for bots");
    CollectionExtensions::Shuffle(_botSpawnPoints, _world.Simulation);
  }
  const Vec3 place = wish.Place.value_or(_botSpawnPoints[_botsCount++ % _botSpawnPoints.size()]);
  SceneObject& bot = BotSpawner::SpawnBot(_world, _objects.Config(), wish, place, _landingController.Get());
  _safeInLobby.push_back(bot.Get<HealthController>()->HoldInvincible());
  return &bot;
}

void MatchSpawnerServer::WakeBot(SceneObject& bot) {
  BotSpawner::WakeBot(bot);
}

std::vector<SceneObject*> MatchSpawnerServer::SpawnGuards(int32_t averagePlayerTrophies) {
  return BotSpawner::SpawnGuards(_world, _objects,
                                 _isOnboardingMatch ? "OnboardingGuardLandingPoints" : "GuardLandingPoints",
                                 averagePlayerTrophies);
}

void MatchSpawnerServer::SpawnDroppables() {
  _unique.Spawn(_world);
  SpawnInitialDrops(_world, _isOnboardingMatch);
}

}  // namespace Skelder
