#include "match/MatchSpawnerServer.h"

#include "characters/PlayerObject.h"
#include "characters/PlayerProfile.h"
#include "core/CollectionExtensions.h"
#include "core/GameConfig.h"
#include "engine/Template.h"
#include "match/GameObjectFactory.h"
#include "match/PhysicsHelper.h"
#include "net/ServerSpawnController.h"

namespace Skelder {

namespace {
constexpr size_t PlayersInAnArea = 5;
constexpr float AreaRadius = 15;

// Every place below the root of a marker set, which is gone afterwards.
std::vector<Vec3> TakeMarkers(World& world, const std::string& name) {
  SceneObject& markers = world.Service<TemplateLibrary>().Create(name);
  std::vector<Vec3> places;
  std::function<void(const SceneObject&)> collect = [&](const SceneObject& object) {
    for (const SceneObject* child : object.Children()) {
      places.push_back(child->Position());
      collect(*child);
    }
  };
  collect(markers);
  world.Destroy(&markers);
  return places;
}
}  // namespace

MatchSpawnerServer::MatchSpawnerServer(World& world, const GameConfig& config, MatchType matchType)
    : _world(world), _config(config), _matchType(matchType) {
  _lobbyAreas =
      TakeMarkers(world, IsOnboardingMatch(matchType) ? "OnboardingPlaygroundPoints" : "PlaygroundPoints");
  if (_lobbyAreas.empty()) throw ContentError("the arena's playground has no places for players");
  CollectionExtensions::Shuffle(_lobbyAreas, world.Simulation);
  ServerSpawnController::Of(world).SpawnObject(
      world.Service<TemplateLibrary>().Create("MovementSyncController"));
}

SceneObject& MatchSpawnerServer::SpawnRealPlayer(const protos::GetPlayerProfileAnswer& answer) {
  PlayerProfile profile(answer);
  // They arrive in groups, each in another area.
  _playergroundPlayersCount++;
  Vec3 area = _lobbyAreas[_playergroundPlayersCount / PlayersInAnArea % _lobbyAreas.size()];
  Vec3 place =
      PhysicsHelper::GetRandomPointInPlane(_world, area, IsOnboardingMatch(_matchType) ? 0 : AreaRadius);
  SceneObject& player = GameObjectFactory(_world, _config).CreateLobbyPlayer(std::move(profile), place);
  InjectGameplayAttributes(player);
  return player;
}

}  // namespace Skelder
