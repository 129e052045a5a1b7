// Links: core
#include <benchmark/benchmark.h>

#include "core/GameBehaviour.h"

namespace Skelder {
namespace {

struct Idler : GameBehaviour, IGameFixedUpdateObserver {
  void FixedUpdateLoop() override {}
};

struct IHear {
  virtual ~IHear() = default;
  virtual void Hear() = 0;
};
struct Hearer : Component, IHear {
  int Heard = 0;
  void Hear() override { Heard++; }
};

void IdleObservers(benchmark::State& state) {
  World world;
  GameCore::Of(world).Setup({});
  for (int64_t i = 0; i < state.range(0); i++) world.Create("idler").Add<Idler>();
  world.FixedStep();
  for (auto _ : state) world.FixedStep();
}
BENCHMARK(IdleObservers)->Arg(10000)->Unit(benchmark::kMicrosecond);

void TellingAnObject(benchmark::State& state) {
  World world;
  SceneObject& object = world.Create("player");
  for (int i = 0; i < 30; i++) object.Add<Idler>();
  for (int i = 0; i < 5; i++) object.Add<Hearer>();
  for (auto _ : state) object.Each<IHear>([](IHear& hearer) { hearer.Hear(); });
}
BENCHMARK(TellingAnObject);

void MakingAndDestroying(benchmark::State& state) {
  World world;
  for (auto _ : state) {
    SceneObject& object = world.Create("shot");
    object.Add<Hearer>();
    world.Destroy(&object);
    world.Reap();
  }
}
BENCHMARK(MakingAndDestroying);

}  // namespace
}  // namespace Skelder
