#include "match/MatchSpawnerServer.h"

#include "bots/PlayerBotController.h"
#include "characters/PlayerController.h"
#include "characters/PlayerObject.h"
#include "core/CollectionExtensions.h"
#include "core/GameConfig.h"
#include "engine/World.h"
#include "match/LandingController.h"
#include "match/MatchRefereeHolder.h"
#include "match/PhysicsHelper.h"
#include "match/RedZoneHolder.h"
#include "net/ServerSpawnController.h"

namespace Skelder {

namespace {
constexpr size_t PlayersInAnArea = 5;
constexpr float AreaRadius = 15;

int32_t NewNumber(Random& random) {
  return random.Range(0, 1'000'000'000);
}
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
  ServerSpawnController::Of(world).SpawnObject(
      _objects.CreateNetworkObject(GameNetworkPrefabType::MovementSyncController));
}

void MatchSpawnerServer::SpawnInitialObjects(GameNetworkPrefabType refereeType) {
  if (!_isOnboardingMatch) _unique = ChooseUniqueDrop(_world, [](Vec3) { return true; });
  SceneObject& object = _objects.CreateNetworkObject(refereeType);
  auto& referee = *object.Get<MatchReferee>();
  _refereeHolder.SetMatchReferee(&referee);
  referee.SetupServer(*this);
  ServerSpawnController::Of(_world).SpawnObject(object);

  SceneObject& landing = _objects.CreateNetworkObject(GameNetworkPrefabType::LandingPositionController);
  landing.Get<LandingController>()->SetupServer(referee, _unique.Position);
  ServerSpawnController::Of(_world).SpawnObject(landing);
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
  // They arrive in groups, each in another area.
  _playergroundPlayersCount++;
  Vec3 area = _lobbyAreas[_playergroundPlayersCount / PlayersInAnArea % _lobbyAreas.size()];
  Vec3 place = PhysicsHelper::GetRandomPointInPlane(_world, area, _isOnboardingMatch ? 0 : AreaRadius);
  SceneObject& player = _objects.CreateLobbyPlayer(std::move(profile), place);
  InjectGameplayAttributes(player);
  return player;
}

SceneObject* MatchSpawnerServer::SpawnPlayerSpectator() {
  return &_objects.CreateNetworkObject(GameNetworkPrefabType::SpectatorController,
                                       PhysicsHelper::GetRandomPointInPlane(_world));
}

// Bots, guards and drops

SceneObject* MatchSpawnerServer::SpawnBot(const BotWish& wish) {
  constexpr int32_t mostTrophies = 900;
  if (_botSpawnPoints.empty()) {
    _botSpawnPoints = _objects.TakeMarkers("PlayerSpawnPoints");
    if (_botSpawnPoints.empty()) throw ContentError("the arena has no places for bots");
    CollectionExtensions::Shuffle(_botSpawnPoints, _world.Simulation);
  }
  const int32_t charTrophies = std::min(wish.AverageCharTrophies, mostTrophies);
  const std::string number = std::to_string(NewNumber(_world.Simulation));
  const auto& characters = _objects.Config().CharactersConfig;
  const CharacterObject& character = characters.GetRandomCharacter(_world.Simulation);
  const Vec3 place = wish.Place.value_or(_botSpawnPoints[_botsCount++ % _botSpawnPoints.size()]);
  SceneObject& bot = CreatePlayerObject(_world, character, place);
  bot.Get<PlayerController>()->Setup(
      {"", "BotId_" + number, character.Key, wish.Team.empty() ? "Bot" + number : wish.Team,
       wish.AveragePlayerTrophies, charTrophies, GetBotLevel(charTrophies)},
      true);
  InjectGameplayAttributes(bot);
  ServerSpawnController::Of(_world).SpawnObject(bot);
  return &bot;
}

int32_t MatchSpawnerServer::GetBotLevel(int32_t averageCharTrophies) {
  const auto trophies = static_cast<float>(averageCharTrophies);
  const float spread = trophies / 250;
  return std::clamp(RoundHalfEven(trophies / 150 + _world.Simulation.Range(-spread, spread)), 0, 9);
}

void MatchSpawnerServer::WakeBot(SceneObject& bot) {
  if (auto* brain = bot.Get<PlayerBotController>()) brain->SetEnabled(true);
}

std::vector<SceneObject*> MatchSpawnerServer::SpawnGuards(int32_t) {
  return {};
}

void MatchSpawnerServer::SpawnDroppables() {
  _unique.Spawn(_world);
  SpawnInitialDrops(_world, _isOnboardingMatch);
}

}  // namespace Skelder
