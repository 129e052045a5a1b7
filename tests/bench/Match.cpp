// Links: test_support match_client
#include <benchmark/benchmark.h>

#include "ProcessFigures.h"
#include "support/ArenaMatches.h"

namespace Skelder {
namespace {

void ReplayOfTheZone(benchmark::State& state) {
  const RedZoneData data;
  std::vector<Vec3> points;
  for (int i = 0; i < 36; i++)
    points.push_back({static_cast<float>(i * 17 % 300), 0, static_cast<float>(i * 31 % 300)});
  for (auto _ : state) {
    RedZone zone(data, {}, true, points);
    for (int tick = 0; tick < 20'000; tick++) zone.Update(Ticks(tick));
    benchmark::DoNotOptimize(zone.Radius());
  }
}
BENCHMARK(ReplayOfTheZone)->Unit(benchmark::kMillisecond);

void ServerStepOfAWholeMatch(benchmark::State& state) {
  ArenaMatches all;
  all.Authorize("red", {"fox"});
  all.Join("fox");
  all.BeginFight();
  for (auto _ : state) {
    all.Time.Seconds += Clock::FixedStepSeconds;
    all.Server.TheWorld.FixedStep();
  }
}
BENCHMARK(ServerStepOfAWholeMatch)->Unit(benchmark::kMicrosecond)->Iterations(3600);

// Matches in the same process, one after another, with a client in the same process.
void Matches(benchmark::State& state) {
  ArenaMatches all;
  double first = 0;
  size_t objects = 0;
  int played = 0;
  for (auto _ : state) {
    all.Until([&] { return all.Matches.Current(); });
    all.Authorize("red", {"fox"});
    all.Join("fox");
    all.BeginFight();
    all.Referee().KillAllBots();
    all.Until([&] { return !all.Matches.Current(); });
    all.Players.clear();
    if (played++ == 0) first = ResidentMegabytes(), objects = all.Server.TheWorld.ObjectCount();
  }
  state.counters["MB after the first"] = first;
  state.counters["MB after the last"] = ResidentMegabytes();
  state.counters["objects left over"] = static_cast<double>(all.Server.TheWorld.ObjectCount() - objects);
}
BENCHMARK(Matches)->Unit(benchmark::kMillisecond)->Iterations(100);

}  // namespace
}  // namespace Skelder
