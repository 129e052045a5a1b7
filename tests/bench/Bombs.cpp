// Links: test_support skills match_client
#include <benchmark/benchmark.h>

#include "net/ServerSpawnController.h"
#include "skills/bombs/TimeBombController.h"
#include "support/FightMatch.h"

namespace Skelder {
namespace {

// 20 bombs explode on the same step among 20 players, and each bomb reaches all players.
void ServerStepWithBombs(benchmark::State& state) {
  // The players stay the same for the whole benchmark. Each iteration only adds one bomb per
  // player, lets them go off together and waits until the match can be used again.
  FightMatch match;
  std::vector<SceneObject*> players;
  for (int i = 0; i < 20; i++) {
    // Five columns and four rows, one unit apart. The farthest pair, (0, 0) and (4, 3), is 5
    // apart, so a radius of 10 covers everyone from each bomb.
    Vec3 place{static_cast<float>(i % 5), 0, static_cast<float>(i / 5)};
    players.push_back(&match.PlayerOf(match.Join("player" + std::to_string(i), "panda", place)));
    players.back()->Get<HealthController>()->CantDie = true;
    players.back()->Get<MovementController>()->AddKnockBackLock();
  }
  match.Seconds(1);
  for (auto _ : state) {
    state.PauseTiming();
    for (SceneObject* player : players) {
      TimeBombProperties bomb;
      // Assigns only the Owner part of the bomb. The fields that aren't set here keep their
      // defaults.
      static_cast<Owner&>(bomb) = Owner::Of(*player);
      // Steps(2) below uses up two of these three ticks without being timed, so the explosions
      // fall into the single timed FixedStep.
      bomb.ExplosionTick = match.Server.Core().GameLoop->Tick() + Ticks(3);
      bomb.Radius = 10;
      bomb.Damage = 10;
      SceneObject& object = match.Server.Core().Match.GameObjectFactory->CreateNetworkObject(
          GameNetworkPrefabType::TimeBombInflictDamageController, player->Position());
      object.Get<TimeBombInflictDamageController>()->SetupTimeBombDamage(bomb, 10);
      ServerSpawnController::Of(match.Server.TheWorld).SpawnObject(object);
    }
    match.Steps(2);
    state.ResumeTiming();
    match.Server.TheWorld.FixedStep();
    state.PauseTiming();
    match.Seconds(5.5);
    state.ResumeTiming();
  }
}
BENCHMARK(ServerStepWithBombs)->Unit(benchmark::kMicrosecond)->Iterations(50);

}  // namespace
}  // namespace Skelder
