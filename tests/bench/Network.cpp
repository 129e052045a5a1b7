// Links: test_support engine_net
#include <benchmark/benchmark.h>

#include "engine/net/NetworkBehaviour.h"
#include "net/NetworkProximityController.h"
#include "support/TestMatch.h"

namespace Skelder {
namespace {

struct Busy : GameNetworkBehaviour, IGameFixedUpdateObserver {
  Synced<int16_t> Health{this}, Shield{this};
  Synced<Vec2> Aim{this};
  bool IsBusy = true;
  void FixedUpdateLoop() override {
    if (!IsServer() || !IsBusy) return;
    int32_t now = Tick().Value;
    Health = static_cast<int16_t>(now);
    Shield = static_cast<int16_t>(now * 3);
    Aim = Vec2{static_cast<float>(now % 100), 1};
  }
};

// 20 clients are so close to each other that each receives all others. Measures only the server's part of a
// step.
void ServerStepWithTwentyClients(benchmark::State& state) {
  TestMatch match;
  match.Define("Player", [](SceneObject& object) { object.Add<Busy>(); });
  for (int i = 0; i < 20; i++) match.Join("player " + std::to_string(i));
  for (auto& entry : match.Referee().PlayersCollection().RealPlayersPool.GetPlayers())
    entry.Player->Get<Busy>()->IsBusy = state.range(0) != 0;
  match.Steps(60);
  auto before = match.Wire.Sent();
  for (auto _ : state) {
    match.Time.Seconds += Clock::FixedStepSeconds;
    match.Server.TheWorld.Advance(Clock::FixedStepSeconds);
    state.PauseTiming();
    for (size_t i = 1; i < match.Participants.size(); i++)
      match.Participants[i]->TheWorld.Advance(Clock::FixedStepSeconds);
    state.ResumeTiming();
  }
  auto after = match.Wire.Sent();
  auto steps = static_cast<double>(state.iterations());
  state.counters["bytes/step"] = static_cast<double>(after.Bytes - before.Bytes) / steps;
  state.counters["packets/step"] = static_cast<double>(after.Packets - before.Packets) / steps;
}
BENCHMARK(ServerStepWithTwentyClients)->ArgName("changing")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// The objects of a large arena, of which each client receives those near its player.
void ServerStepWithManyObjects(benchmark::State& state) {
  TestMatch match;
  match.Define("Player", [](SceneObject&) {});
  match.Define("Stone", [](SceneObject& object) { object.Add<NetworkProximityController>(); });
  for (int i = 0; i < 20; i++) match.Join("player " + std::to_string(i));
  constexpr int perSide = 50;
  for (int x = 0; x < perSide; x++)
    for (int z = 0; z < perSide; z++)
      match.Spawn("Stone", {static_cast<float>(x) * 4, 0, static_cast<float>(z) * 4});
  match.Steps(120);
  for (auto _ : state) {
    match.Time.Seconds += Clock::FixedStepSeconds;
    match.Server.TheWorld.Advance(Clock::FixedStepSeconds);
  }
}
BENCHMARK(ServerStepWithManyObjects)->Unit(benchmark::kMicrosecond);

// Measures how fast a server and its clients can be simulated together.
void WholeMatchOfTwentyClients(benchmark::State& state) {
  TestMatch match;
  match.Define("Player", [](SceneObject& object) { object.Add<Busy>(); });
  for (int i = 0; i < 20; i++) match.Join("player " + std::to_string(i));
  for (auto _ : state) match.Steps(1);
  state.counters["steps/s"] =
      benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(WholeMatchOfTwentyClients)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Skelder
