// Links: metagame protocol
#include <benchmark/benchmark.h>

#include "../metagame/TestMetagame.h"
#include "../support/NewFolder.h"
#include "metagame/Analytics.h"
#include "protocol/data_inventory.pb.h"
#include "services/AnalyticsModule.h"
#include "services/DesktopAnalytics.h"

namespace Skelder {
namespace {

// How long an event delays its frame, until it is in the device's file. Limit: 50 µs
void EventOfAMatch(benchmark::State& state) {
  World game;
  TestMetagame player(game);
  player.Caches.InventoryCache->UpdateCache(FromText<protos::DataInventory>(
      R"(selectedCharId: "cat" characters { id: "cat" level: 1 amount: 10 trophies: 25 })"));
  const std::string folder = NewFolder("-events");
  // The file lies in a folder of its own, which is removed after the loop, so events of other runs
  // can't add to its size.
  EventFile file(folder + "/events.jsonl");
  DesktopAnalytics device(game.Time, game.Service<PlatformLibraries>(), player.Stored, file, "1");
  game.Service<Vorn::Analytics>().Initialize({"key", {{"MarvikAnalyticsLogger", true}}});
  Analytics analytics(game);
  analytics.SetPlayer(player.Caches, player.Config);
  for (auto _ : state) {
    // The same kill each time, with both weapon lists filled, so that iterations do equal work and
    // their average means something.
    analytics.KillAction({.MatchId = "c0ffee00-0000-4000-8000-000000000000",
                          .PlayerWeapons = "[,Spear(Rare),Bow(Epic)]",
                          .OtherChar = "turtle",
                          .OtherWeapons = "[,Spear(Rare),Bow(Epic)]",
                          .HealthLeft = 1200,
                          .At = Tick(5000),
                          .Position = {12.5f, -30}});
    // Empties the file once half of its limit is waiting, so that the benchmark never measures a
    // full one, however many iterations run. Only this check is part of the measured time. Taking
    // the events out happens while the timer is paused.
    if (file.Waiting().size() < EventFile::MostBytes / 2) continue;
    state.PauseTiming();
    file.Take(file.Waiting().size());
    state.ResumeTiming();
  }
  std::filesystem::remove_all(folder);
}
BENCHMARK(EventOfAMatch)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Skelder
