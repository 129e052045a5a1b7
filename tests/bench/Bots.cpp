// Links: bots match
#include <benchmark/benchmark.h>
#include <numeric>

#include "FolderTimes.h"
#include "bots/setup/BotsMatch.h"
#include "match/MatchReferee.h"

namespace Skelder {
namespace {

// Whole matches with all their steps: 20 bots and the guards of the arena.
void MatchStep(benchmark::State& state) {
  auto content = AssetBundleLibrary::OpenLocalBundle();
  std::unique_ptr<BotsMatch> match;
  uint64_t seed = 1;
  std::vector<double> steps;
  FolderTimes folders;
  for (auto _ : state) {
    if (!match || match->Referee().State() != MatchState::Running) {
      state.PauseTiming();
      match = std::make_unique<BotsMatch>(content, BotsMatch::Setup{GameMode::Solo, seed++, 1000});
      while (match->Referee().State() == MatchState::Lobby) match->Step();
      state.ResumeTiming();
    }
    const auto start = std::chrono::steady_clock::now();
    folders.Start();
    match->Step();
    folders.Stop();
    steps.push_back(
        std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count());
  }
  const double average = std::reduce(steps.begin(), steps.end()) / static_cast<double>(steps.size());
  for (const auto& [folder, share] : folders.Shares())
    if (share >= 0.01) state.counters[folder + ", us"] = share * average;
  std::ranges::sort(steps);
  state.counters["99 of 100, us"] = steps[steps.size() * 99 / 100];
  state.counters["longest, us"] = steps.back();
}
BENCHMARK(MatchStep)->Unit(benchmark::kMicrosecond)->Iterations(60000);

}  // namespace
}  // namespace Skelder
