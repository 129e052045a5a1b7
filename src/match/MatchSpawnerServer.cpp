#include "match/MatchSpawnerServer.h"

#include "characters/PlayerObject.h"
#include "characters/PlayerProfile.h"
#include "core/CollectionExtensions.h"
#include "engine/World.h"
#include "match/GameObjectFactory.h"
#include "match/MatchRefereeHolder.h"
#include "match/PhysicsHelper.h"
#include "net/ServerSpawnController.h"

namespace Skelder {

namespace {
constexpr size_t PlayersInAnArea = 5;
constexpr float AreaRadius = 15;

// Every place below the root of a marker set, which is gone afterwards.
std::vector<Vec3> TakeMarkers(GameObjectFactory& objects, const std::string& name) {
  SceneObject& markers = objects.Create(name);
  std::vector<Vec3> places;
  std::function<void(const SceneObject&)> collect = [&](const SceneObject& object) {
    for (const SceneObject* child : object.Children()) {
      places.push_back(child->Position());
      collect(*child);
    }
  };
  collect(markers);
  markers.GetWorld().Destroy(&markers);
  return places;
}
}  // namespace

MatchSpawnerServer::MatchSpawnerServer(World& world, GameObjectFactory& objects,
                                       MatchRefereeHolder& refereeHolder)
    : _world(world),
      _objects(objects),
      _refereeHolder(refereeHolder),
      _isOnboardingMatch(IsOnboardingMatch(refereeHolder.MatchType())) {
  _lobbyAreas = TakeMarkers(objects, _isOnboardingMatch ? "OnboardingPlaygroundPoints" : "PlaygroundPoints");
  if (_lobbyAreas.empty()) throw ContentError("the arena's playground has no places for players");
  CollectionExtensions::Shuffle(_lobbyAreas, world.Simulation);
  ServerSpawnController::Of(world).SpawnObject(
      objects.CreateNetworkObject(GameNetworkPrefabType::MovementSyncController));
}

void MatchSpawnerServer::SpawnInitialObjects() {
  SceneObject& object = _objects.CreateNetworkObject(GameNetworkPrefabType::MatchNetworkReferee);
  auto& referee = *object.Get<MatchReferee>();
  _refereeHolder.SetMatchReferee(&referee);
  referee.SetupServer(*this);
  ServerSpawnController::Of(_world).SpawnObject(object);
}

SceneObject& MatchSpawnerServer::SpawnRealPlayer(const protos::GetPlayerProfileAnswer& answer) {
  PlayerProfile profile(answer);
  // They arrive in groups, each in another area.
  _playergroundPlayersCount++;
  Vec3 area = _lobbyAreas[_playergroundPlayersCount / PlayersInAnArea % _lobbyAreas.size()];
  Vec3 place = PhysicsHelper::GetRandomPointInPlane(_world, area, _isOnboardingMatch ? 0 : AreaRadius);
  SceneObject& player = _objects.CreateLobbyPlayer(std::move(profile), place);
  InjectGameplayAttributes(player);
  return player;
}

}  // namespace Skelder
