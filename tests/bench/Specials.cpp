// Links: test_support skills match_client
#include <benchmark/benchmark.h>

#include "skills/drops/DroppableController.h"
#include "skills/specials/AttractController.h"
#include "skills/specials/DoubleDashController.h"
#include "skills/specials/KangarooSpawnerController.h"
#include "skills/specials/LastingSpecial.h"
#include "skills/specials/Passives.h"
#include "support/FightMatch.h"

namespace Skelder {
namespace {

// 20 players among 40 items, two of each animal, with (1) and without (0) their specials and passive
// abilities. All use their specials every second.
void ServerStepWithSpecials(benchmark::State& state) {
  const bool haveThem = state.range(0) != 0;
  const char* animals[] = {"cat",  "chameleon", "giraffe", "gorilla", "kangaroo",
                           "lion", "panda",     "penguin", "shark",   "turtle"};
  FightMatch match;
  std::vector<SceneObject*> players;
  for (int i = 0; i < 20; i++) {
    const Vec3 place{static_cast<float>(i % 5) * 6, 0, static_cast<float>(i / 5) * 6};
    players.push_back(&match.PlayerOf(match.Join("player" + std::to_string(i), animals[i % 10], place)));
    SceneObject& player = *players.back();
    player.Get<HealthController>()->CantDie = true;
    const SkillObject& gun = match.Config->SkillsConfig.GetFirstSubCategorySkillObject(SkillCategory::Gun);
    for (float ahead : {3.f, 5.f})
      SpawnDroppable(match.Server.TheWorld, *gun.GetSkillProfile(SkillRarity::Rare),
                     place + player.Forward() * ahead);
    if (haveThem) continue;
    auto without = [&](Component* component) {
      if (component) component->SetEnabled(false);
    };
    without(player.Get<LastingSpecial>());
    without(player.Get<AttractController>());
    without(player.Get<DoubleDashController>());
    without(player.Get<KangarooSpawnerController>());
    without(player.Get<RageNetworkController>());
    without(player.Get<SlidePassiveController>());
  }
  match.Seconds(1);
  int step = 0;
  for (auto _ : state) {
    if (haveThem && ++step % 60 == 0)
      for (SceneObject* player : players)
        if (auto* special = player->Get<LastingSpecial>())
          special->Begin({match.Server.Core().GameLoop->Tick(), {0, 1}});
    match.Server.TheWorld.FixedStep();
  }
}
BENCHMARK(ServerStepWithSpecials)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond)->Iterations(900);

}  // namespace
}  // namespace Skelder
