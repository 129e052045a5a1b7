// Links: bots match
#include <benchmark/benchmark.h>
#include <numeric>

#include "FolderTimes.h"
#include "ProcessFigures.h"
#include "bots/setup/BotsMatch.h"
#include "match/MatchReferee.h"

namespace Skelder {
namespace {

// All steps of whole matches with 20 bots and the arena's guards.
void MatchStep(benchmark::State& state) {
  auto content = AssetBundleLibrary::OpenLocalBundle();
  std::unique_ptr<BotsMatch> match;
  uint64_t seed = 1;
  std::vector<double> steps;
  FolderTimes folders;
  for (auto _ : state) {
    // Runs on the first iteration and after each finished match. The seed goes up by one each
    // time, so matches differ from each other but each run of the benchmark plays the same series
    // of seeds.
    if (!match || match->Referee().State() != MatchState::Running) {
      state.PauseTiming();
      match = std::make_unique<BotsMatch>(content, BotsMatch::Setup{GameMode::Solo, seed++, 1000});
      while (match->Referee().State() == MatchState::Lobby) match->Step();
      state.ResumeTiming();
    }
    // The benchmark itself only gives an average, so each step is also timed by hand for the two
    // counters about slow steps.
    const auto start = std::chrono::steady_clock::now();
    folders.Start();
    match->Step();
    folders.Stop();
    steps.push_back(
        std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count());
  }
  const double average = std::reduce(steps.begin(), steps.end()) / static_cast<double>(steps.size());
  // A folder's share of the samples times the average step gives its time: 0.25 of a 200 µs step
  // is 50 µs. Folders below one percent are left out.
  for (const auto& [folder, share] : folders.Shares())
    if (share >= 0.01) state.counters[folder + ", us"] = share * average;
  std::ranges::sort(steps);
  // Needs the sorted list. With 60000 steps this is index 59400, so 599 steps come after it.
  state.counters["99 of 100, us"] = steps[steps.size() * 99 / 100];
  state.counters["longest, us"] = steps.back();
}
BENCHMARK(MatchStep)->Unit(benchmark::kMicrosecond)->Iterations(60000);

// Adds whole matches to one core, each at another stage, until one in a hundred steps is late. Other programs
// make steps late too, but hardly change how long half of them take.
void MatchesUntilStepsComeLate(benchmark::State& state) {
  constexpr size_t Joining = 4;
  // The number of steps by which a joining match can be ahead, 12000 at most, and the number of
  // rounds in one measurement.
  constexpr int LongestMatch = 200 * 60, Rounds = 600;
  const auto content = AssetBundleLibrary::OpenLocalBundle();
  Random random(7);
  const auto begin = [&] {
    return std::make_unique<BotsMatch>(content, BotsMatch::Setup{GameMode::Solo, random.Next(), 1000});
  };
  const auto isOver = [](const BotsMatch& match) { return match.Referee().State() > MatchState::Running; };
  std::vector<std::unique_ptr<BotsMatch>> matches;
  std::vector<double> rounds(Rounds);  // in seconds
  // Steps all matches once per round and tells whether 99 of 100 rounds fit into one fixed step.
  // It leaves its sorted times in rounds, where the counters below read them. Finished matches are
  // replaced before the clock is read, so the load stays the same and creating a match isn't
  // counted.
  const auto isInTime = [&] {
    for (double& round : rounds) {
      for (auto& match : matches)
        if (isOver(*match)) match = begin();
      const double before = ProcessorSeconds();
      for (auto& match : matches) match->Step();
      round = ProcessorSeconds() - before;
    }
    std::ranges::sort(rounds);
    // With 600 rounds this is index 593: 594 rounds must be in time and six may be late.
    return rounds[Rounds * 99 / 100 - 1] <= Clock::FixedStepSeconds;
  };
  for (auto _ : state) {
    const double empty = ResidentMegabytes();
    do {
      for (size_t i = 0; i < Joining; i++) {
        matches.push_back(begin());
        // Brings the new match to a random stage. If it ends on the way, the next call of isInTime
        // replaces it.
        for (int steps = random.Range(0, LongestMatch); steps > 0 && !isOver(*matches.back()); steps--)
          matches.back()->Step();
      }
    } while (isInTime());
    const auto count = static_cast<double>(matches.size());
    // The loop stops at the first count that is too slow, so the last group is taken off again: if
    // 24 matches fail, 20 are reported.
    state.counters["matches a core"] = count - Joining;
    // The median round covers all matches, including the last group. A round of 0.012 s with 24
    // matches gives 500 µs for one step of one match.
    state.counters["half of the steps, us"] = rounds[Rounds / 2] / count * 1e6;
    state.counters["MB a match"] = (ResidentMegabytes() - empty) / count;
  }
}
// One iteration only, because the matches stay in the vector and a second one would start with a
// full core.
BENCHMARK(MatchesUntilStepsComeLate)->Unit(benchmark::kSecond)->Iterations(1);

}  // namespace
}  // namespace Skelder
