// Links: client
#include <benchmark/benchmark.h>

#include "NoView.h"
#include "characters/PlayerController.h"
#include "client/Client.h"
#include "core/AssetBundleLibrary.h"
#include "core/GameConfig.h"
#include "hud/GameplayView.h"
#include "match/GameObjectFactory.h"
#include "net/ServerSpawnController.h"
#include "presentation/players/PlayerRendererController.h"
#include "screens/Matches.h"
#include "skills/bombs/TimeBombController.h"
#include "skills/inventory/GameInventoryController.h"
#include "skills/projectiles/ProjectileController.h"

namespace Skelder {
namespace {

// A whole match in one place, as one player sees it.
struct FightSeen final : IMatchView {
  // Loads the bundles first, because the configuration is read from the gameplay bundle. Then it
  // creates a local match without bots, so that the fight holds only what the Add methods put
  // there, and advances the world until the main player has started. Only then can the player be
  // moved to the middle.
  FightSeen() {
    World& world = Game.GetWorld();
    AssetBundleLibrary::GetInstance(world).LoadEssentials({});
    Config = std::make_shared<GameConfig>(*AssetBundleLibrary::GetInstance(world).BundleGameplay());
    Config->SetDefaultRuleset();
    Config->CharactersConfig.CheatsEnabled = true;
    // Passes this object as the match's view, so Show can be called while the constructor still
    // runs. It only uses Game, which is ready by then.
    Match = MatchFactory(world, Config, this)
                .CreateLocalMatch({.Player = {.Id = "player", .Character = "cat"}, .SimulateBots = false});
    while (!Match->MainPlayer.IsStarted) world.Advance(1. / 60);
    Match->MainPlayer.Behaviour()->GetObject().SetPosition(Middle);
  }

  void Show(ClientMatch& match) override { ShowMatch(Game.Templates(), match, 1); }

  // Puts fighters in rows of seven, 2 units apart, around the middle. Fighter 9 stands at x -2 and
  // z 2 from it, or at z -5 if it is a guard. The 15 guards fill z -7 to -3 and the 19 players z 0
  // to 4, so the groups don't overlap.
  void AddPlayers(int count, bool areGuards) {
    auto characters = Config->CharactersConfig.CharacterObjects();
    for (int i = 0; i < count; i++) {
      // Players take the characters in turn and start again after the last one. Guards all use the
      // same key.
      std::string key = areGuards ? "guard" : characters[static_cast<size_t>(i) % characters.size()]->Key;
      Vec3 place = Middle + Vec3{static_cast<float>(i % 7) * 2 - 6, 0,
                                 static_cast<float>(i / 7) * 2 - (areGuards ? 7.f : 0.f)};
      GameCore& core = GameCore::Of(Game.GetWorld());
      SceneObject& player =
          core.Match.GameObjectFactory->CreateLobbyPlayer({key, key, key, "", 0, 0, 1}, place);
      ServerSpawnController::Of(Game.GetWorld()).SpawnObject(player);
      core.Match.RefereeHolder->MatchReferee()->AddPlayer(player, nullptr);
      Players.push_back(&player);
    }
  }
  // They fly for longer than the benchmark runs.
  void AddShots(int count) {
    GameCore& core = GameCore::Of(Game.GetWorld());
    for (int i = 0; i < count; i++) {
      // Rows of 20, one unit apart, starting 6 units from the middle. 100 shots make five rows, at
      // z 6 to 10, beyond the players.
      Vec3 place = Middle + Vec3{static_cast<float>(i % 20) - 10, 0, static_cast<float>(i / 20) + 6};
      SceneObject& shot = core.Match.GameObjectFactory->CreateNetworkObject(
          GameNetworkPrefabType::ProjectileController, place);
      ProjectileProperties properties;
      properties.SpawnTick = core.GameLoop->Tick();
      // Slow on purpose: 10 / 0.002 is 5000 of the speed's time units before a shot reaches its
      // greatest distance.
      properties.Speed = 0.002f;
      properties.MaxDistance = 10;
      properties.Dir = {0, 1};
      properties.Origin = ToVector2(place);
      properties.Category = SkillCategory::Bow;
      properties.SubCategory = SkillSubCategory::BowWood;
      // The properties are set before the object is spawned, so that the spawn already finds a
      // complete shot. AddBombs keeps the same order.
      shot.Get<ProjectileController>()->SetupProjectile(properties);
      ServerSpawnController::Of(Game.GetWorld()).SpawnObject(shot);
    }
  }

  // In flight, each with the circle that it will hit.
  void AddBombs(int count) {
    GameCore& core = GameCore::Of(Game.GetWorld());
    for (int i = 0; i < count; i++) {
      // Ten places in a row, from x -5 to 4. With 20 bombs, each place is the target of two.
      const Vec3 place = Middle + Vec3{static_cast<float>(i % 10) - 5, 0, 3};
      SceneObject& object = core.Match.GameObjectFactory->CreateNetworkObject(
          GameNetworkPrefabType::TimeBombInflictDamageController, place);
      TimeBombProperties bomb;
      bomb.SpawnTick = core.GameLoop->Tick();
      // Far enough ahead that the bombs stay in the air and their circles stay on the screen.
      bomb.ExplosionTick = bomb.SpawnTick + Ticks(30000);
      bomb.Radius = 3;
      bomb.Origin = ToVector2(Middle);
      bomb.Target = ToVector2(place);
      bomb.SubCategory = SkillSubCategory::BombHd;
      bomb.Rarity = SkillRarity::Rare;
      object.Get<TimeBombInflictDamageController>()->SetupTimeBombDamage(bomb, 0);
      ServerSpawnController::Of(Game.GetWorld()).SpawnObject(object);
    }
  }

  // The players, shots and bombs are all placed relative to this point, where the main player
  // stands too.
  static constexpr Vec3 Middle{-20, 0, -20};
  // Declared first, so it is destroyed last, after the match and the configuration that were made
  // with its world.
  Client Game{{.FrameRate = 1000}, std::make_unique<NoView>()};
  std::shared_ptr<GameConfig> Config;
  std::unique_ptr<ClientMatch> Match;
  // Filled by AddPlayers, with guards as well as players, but without the match's main player. The
  // pointers don't own the objects.
  std::vector<SceneObject*> Players;
};

// A frame without the renderer. It shows 20 players who walk, 15 guards, 100 shots and 20 bombs.
void FrameOfAFight(benchmark::State& state) {
  FightSeen fight;
  // Together with the main player, these make 20.
  fight.AddPlayers(19, false);
  fight.AddPlayers(15, true);
  fight.AddShots(100);
  fight.AddBombs(20);
  World& world = fight.Game.GetWorld();
  // One second of game time outside the measurement, so that the first frames of the new objects
  // aren't timed.
  for (int i = 0; i < 60; i++) world.Advance(1. / 60);
  for (SceneObject* player : fight.Players)
    player->Each<IMovement>([](IMovement& movement) { movement.OnStartMoving(); });
  for (auto _ : state) {
    world.Frame(1. / 60);
    world.Service<CanvasSystem>().Draw();
    fight.Game.Stage().Render();
  }
  state.counters["objects"] = static_cast<double>(world.ObjectCount());
  // Shows whether the shots were still there at the end. A count below 100 would mean that later
  // frames had less to do.
  state.counters["shots"] = static_cast<double>(world.FindAll<ProjectileController>().size());
}
BENCHMARK(FrameOfAFight)->Unit(benchmark::kMicrosecond);

// A step of the match's screen in which nothing has changed.
void RefreshOfTheScreen(benchmark::State& state) {
  FightSeen fight;
  auto& view = *fight.Game.Templates().Create("ui/GameplayView").Get<GameplayView>();
  view.Setup(*fight.Match);
  // The benchmark's argument, 0 or 1, switches spectating off or on, so the two cases are reported
  // separately.
  view.EnableSpectatingMode(state.range(0), true);
  // The world doesn't advance between the calls, so each refresh finds the same state.
  for (auto _ : state) view.Refresh();
}
BENCHMARK(RefreshOfTheScreen)->ArgName("spectating")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Skelder
