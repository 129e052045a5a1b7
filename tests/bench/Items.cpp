// Links: test_support skills match_client protocol
#include <benchmark/benchmark.h>

#include "skills/drops/DroppableController.h"
#include "support/FightMatch.h"

namespace Skelder {
namespace {

// There are 100 items on the ground, as in a match. Players stand on many of them and are offered an
// exchange.
void ServerStepWithItems(benchmark::State& state) {
  FightMatch match;
  const auto players = static_cast<int>(state.range(0));
  const SkillObject& gun = match.Config->SkillsConfig.GetFirstSubCategorySkillObject(SkillCategory::Gun);
  for (int i = 0; i < 100; i++) {
    Vec3 place{static_cast<float>(i % 10) * 4, 0, static_cast<float>(i / 10) * 4};
    if (i < players)
      match.Arm(match.PlayerOf(match.Join("player" + std::to_string(i), "cat", place)), SkillCategory::Gun);
    SpawnDroppable(match.Server.TheWorld, *gun.GetSkillProfile(SkillRarity::Uncommon), place);
  }
  match.Seconds(2);
  for (auto _ : state) {
    state.PauseTiming();
    match.Time.Seconds += Clock::FixedStepSeconds;
    for (size_t i = 1; i < match.Participants.size(); i++)
      match.Participants[i]->TheWorld.Advance(Clock::FixedStepSeconds);
    state.ResumeTiming();
    match.Server.TheWorld.FixedStep();
  }
}
BENCHMARK(ServerStepWithItems)->Arg(0)->Arg(1)->Arg(20)->Unit(benchmark::kMicrosecond)->Iterations(1800);

}  // namespace
}  // namespace Skelder
