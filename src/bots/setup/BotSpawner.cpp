#include "bots/setup/BotSpawner.h"

#include <algorithm>

#include "bots/brains/KangarooChildBotController.h"
#include "bots/setup/BotControllerFactory.h"
#include "bots/setup/BotLandingController.h"
#include "bots/setup/BotMarkers.h"
#include "bots/setup/RandomNameUtil.h"
#include "characters/PlayerController.h"
#include "characters/PlayerObject.h"
#include "core/AnyCharacter.h"
#include "core/DebugOptions.h"
#include "core/GameConfig.h"
#include "core/GameCore.h"
#include "core/Layers.h"
#include "engine/Numbers.h"
#include "engine/World.h"
#include "engine/physics/CollisionSpace.h"
#include "match/GameObjectFactory.h"
#include "match/MatchRefereeHolder.h"
#include "match/MatchSpawner.h"
#include "match/PhysicsHelper.h"
#include "net/ServerSpawnController.h"

namespace Skelder::BotSpawner {

namespace {

constexpr int32_t NpcTrophies = 500;

std::string NewId(const std::string& kind, Random& random) {
  return kind + "Id_" + std::to_string(random.Range(0, 1'000'000'000));
}

// The id must be new, because two teams with the same id would be one.
std::string NewTeamId(World& world) {
  const auto& players = GameCore::Of(world).Match.RefereeHolder->MatchReferee()->MatchMakingPlayers();
  for (;;) {
    std::string id = "Bot" + RandomNameUtil::GetRandomTeamId(world.Simulation);
    if (std::ranges::none_of(players, [&](const Ref<SceneObject>& player) {
          return player && player->Get<PlayerController>()->PlayerProfile().TeamId == id;
        }))
      return id;
  }
}

int32_t GetBotLevel(int32_t averageCharTrophies, Random& random) {
  const auto trophies = static_cast<float>(averageCharTrophies);
  const float spread = trophies / 250;
  return std::clamp(RoundHalfEven(trophies / 150 + random.Range(-spread, spread)), 0, 9);
}

// Bots play like people of so many trophies: those in the match, unless a tester wants others.
int32_t TrophiesToPlayLike(World& world, int32_t average) {
  if (!GameCore::Of(world).Match.CheatsEnabled) return average;
  constexpr int32_t best = 5000;
  const DebugOptions& debug = DebugOptions::Of(world);
  if (!debug.AverageBots) return best;
  return debug.BotValue < 0 ? average : debug.BotValue;
}

SceneObject& Make(World& world, const GameConfig& config, PlayerProfile profile, Vec3 place) {
  const CharacterObject* character = AnyCharacter(config.CharactersConfig, profile.CharacterKey);
  if (!character)
    throw ContentError("bots are to play \"" + profile.CharacterKey + "\", which is no character");
  SceneObject& bot = CreatePlayerObject(world, *character, place);
  bot.Get<PlayerController>()->Setup(std::move(profile), true);
  InjectGameplayAttributes(bot);
  return bot;
}

}  // namespace

SceneObject& SpawnBot(World& world, const GameConfig& config, const BotWish& wish, Vec3 place,
                      LandingController* landing) {
  constexpr int32_t MostTrophies = 900;
  Random& random = world.Simulation;
  const int32_t charTrophies = std::min(wish.AverageCharTrophies, MostTrophies);
  const std::string character = config.ActualRuleset().BotsConfigObject->RaffleCharacter(
      wish.AveragePlayerTrophies, config.CharactersConfig, random);
  SceneObject& bot = Make(world, config,
                          {RandomNameUtil::getRandomName(random), NewId("Bot", random), character,
                           wish.Team.empty() ? NewTeamId(world) : wish.Team, wish.AveragePlayerTrophies,
                           charTrophies, GetBotLevel(charTrophies, random)},
                          place);
  if (landing) bot.Add<BotLandingController>().Setup(*landing);
  BotControllerFactory(config).InjectBotController(bot,
                                                   TrophiesToPlayLike(world, wish.AveragePlayerTrophies));
  if (auto* brain = bot.Get<PlayerBotController>()) brain->SetEnabled(false);
  ServerSpawnController::Of(world).SpawnObject(bot);
  return bot;
}

void WakeBot(SceneObject& bot) {
  bot.GetWorld().Destroy(bot.Get<BotLandingController>());
  if (auto* brain = bot.Get<PlayerBotController>()) brain->SetEnabled(true);
}

SceneObject& SpawnNpc(World& world, const GameConfig& config, const Npc& npc, Vec3 place) {
  const std::string id = NewId("Bot", world.Simulation);
  SceneObject& bot = Make(world, config, {npc.Name, id, npc.Character, id, NpcTrophies, 0, 0}, place);
  BotControllerFactory(config).InjectBotController(bot, 0);
  ServerSpawnController::Of(world).SpawnObject(bot);
  return bot;
}

std::vector<SceneObject*> SpawnGuards(World& world, GameObjectFactory& objects, const char* landingPoints,
                                      int32_t averagePlayerTrophies) {
  std::vector<SceneObject*> guards;
  Random& random = world.Simulation;
  const GameConfig& config = objects.Config();
  auto& markers = objects.Create<BotLandingPointsController>(landingPoints);
  for (const BotLandingPoint* point : markers.LandingPoints()) {
    for (int32_t i = 0; i < point->Quantity(); i++) {
      const std::string id = NewId("Bot", random);
      SceneObject& guard =
          Make(world, config,
               {RandomNameUtil::getGuardName(), id, random.Range(0, 2) == 0 ? "guard" : "guardfemale", id,
                NpcTrophies, -1, -1},
               PhysicsHelper::GetRandomPointInPlane(world, point->GetObject().Position(), point->Radius()));
      BotControllerFactory(config).InjectBotController(guard, averagePlayerTrophies);
      ServerSpawnController::Of(world).SpawnObject(guard);
      guards.push_back(&guard);
    }
  }
  world.Destroy(&markers.GetObject());
  return guards;
}

KangarooChildBotController& SpawnKangarooChild(SceneObject& mother) {
  constexpr float Ahead = 5;
  World& world = mother.GetWorld();
  const GameCore& core = GameCore::Of(world);
  Vec3 place = mother.Position() + mother.Forward() * Ahead;
  if (CollisionSpace::Of(world).Ray(mother.Position(), mother.Forward(), Ahead, MaskOf(Layer::Obstacle)) ||
      !PhysicsHelper::IsPointInNavMesh(world, place, place))
    place = PhysicsHelper::GetRandomPointInPlane(world, mother.Position(), Ahead, MaskOf(Layer::Obstacle));
  const std::string id = NewId("Kangaroo", world.Simulation), character = "kangaroochild";
  const GameConfig& config = *core.Match.GameConfig;
  const std::string& name = config.CharactersConfig.GetCharacterByKey(character)->Name;
  SceneObject& child = Make(world, config, {name, id, character, id, NpcTrophies, -1, -1}, place);
  auto& brain = child.Add<KangarooChildBotController>();
  brain.SetupKangarooMother(mother);
  ServerSpawnController::Of(world).SpawnObject(child);
  TeamManager& teams = core.Match.RefereeHolder->MatchReferee()->TeamManager;
  constexpr bool isWeak = true;
  teams.AddPlayer(teams.GetTeamId(mother.Get<PlayerController>()->NetId()),
                  child.Get<PlayerController>()->NetId(), isWeak);
  return brain;
}

}  // namespace Skelder::BotSpawner
