// Links: test_support characters
#include <benchmark/benchmark.h>

#include "characters/VisibilityController.h"
#include "characters/VisibilityInjectorController.h"
#include "support/PlayersMatch.h"

namespace Skelder {
namespace {

// 20 players who see each other and all walk.
struct Crowd : PlayersMatch {
  Crowd() {
    for (int i = 0; i < 20; i++) {
      NextPlayerAt = {static_cast<float>(i % 5) * 2, 0, static_cast<float>(i / 5) * 2};
      Clients.push_back(&Join("player" + std::to_string(i)));
    }
    Seconds(2);
  }
  void Steer(int step) {
    Random random(static_cast<uint64_t>(step / 60));
    for (Participant* client : Clients) {
      float angle = random.Range(0.f, 2 * Pi);
      if (step % 60 == 0) client->Player()->Get<Steering>()->Direction = {std::cos(angle), std::sin(angle)};
    }
  }
  std::vector<Participant*> Clients;
};

void ServerStepWithWalkers(benchmark::State& state) {
  Crowd crowd;
  int step = 0;
  uint64_t before = crowd.Wire.Sent().Bytes;
  for (auto _ : state) {
    state.PauseTiming();
    crowd.Steer(step++);
    crowd.Time.Seconds += Clock::FixedStepSeconds;
    for (auto* client : crowd.Clients) client->TheWorld.Advance(Clock::FixedStepSeconds);
    state.ResumeTiming();
    crowd.Server.TheWorld.FixedStep();
  }
  state.counters["bytes/s"] = static_cast<double>(crowd.Wire.Sent().Bytes - before) / step * 60 / 20;
}
BENCHMARK(ServerStepWithWalkers)->Unit(benchmark::kMicrosecond)->Iterations(3600);

void ClientStepWithWalkers(benchmark::State& state) {
  Crowd crowd;
  int step = 0;
  for (auto _ : state) {
    state.PauseTiming();
    crowd.Steer(step++);
    crowd.Time.Seconds += Clock::FixedStepSeconds;
    crowd.Server.TheWorld.Advance(Clock::FixedStepSeconds);
    for (size_t i = 1; i < crowd.Clients.size(); i++)
      crowd.Clients[i]->TheWorld.Advance(Clock::FixedStepSeconds);
    state.ResumeTiming();
    crowd.Clients[0]->TheWorld.FixedStep();
  }
}
BENCHMARK(ClientStepWithWalkers)->Unit(benchmark::kMicrosecond)->Iterations(1800);

void VisibilityOfEachForEach(benchmark::State& state) {
  Crowd crowd;
  std::vector<VisibilityController*> players;
  for (auto* client : crowd.Clients) players.push_back(crowd.PlayerOf(*client).Get<VisibilityController>());
  for (size_t i = 0; i < players.size(); i += 2)
    players[i]->InjectConfiguration({static_cast<int32_t>(i % 6), VisibilityType::Grass, true, true, false});
  int seen = 0;
  for (auto _ : state)
    for (auto* target : players)
      for (auto* observer : players) seen += target->IsVisibleBy(observer) != VisibilityStatus::Invisibile;
  benchmark::DoNotOptimize(seen);
}
BENCHMARK(VisibilityOfEachForEach)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Skelder
