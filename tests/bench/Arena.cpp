// Links: match
#include <benchmark/benchmark.h>

#include "core/AssetBundleLibrary.h"
#include "core/GameCore.h"
#include "core/Layers.h"
#include "match/BiomeManager.h"
#include "match/MatchComponents.h"

namespace Skelder {
namespace {

struct Match {
  World TheWorld{{.Layers = GameLayers(), .IsClient = false}};
  ComponentRegistry Registry;
  GameCore& Core = GameCore::Of(TheWorld);

  Match() {
    RegisterMatchComponents(Registry);
    AssetBundleLibrary::GetInstance(TheWorld).LoadEssentials({});
    Core.Setup({});
    auto& templates = TheWorld.AddService<TemplateLibrary>(
        TheWorld, AssetBundleLibrary::GetInstance(TheWorld).BundleGameplay()->Content(), Registry);
    TheWorld.SetActiveScene(templates.LoadSceneNow("Arena3Scene"));
    Core.BiomeManager->LoadBiome();
  }
};

// Loads the scene, the biome map and the navigation mesh.
void LoadingTheArena(benchmark::State& state) {
  for (auto _ : state) Match match;
}
BENCHMARK(LoadingTheArena)->Unit(benchmark::kMillisecond);

void BiomeLookup(benchmark::State& state) {
  Match match;
  Random random(1);
  std::vector<Vec2> places(1024);
  for (Vec2& place : places) place = {random.Range(-200.f, 200.f), random.Range(-200.f, 200.f)};
  size_t i = 0;
  for (auto _ : state)
    benchmark::DoNotOptimize(match.Core.BiomeManager->GetBiome(places[i++ % places.size()]));
}
BENCHMARK(BiomeLookup);

// A fixed step in which nobody does anything.
void IdleArenaStep(benchmark::State& state) {
  Match match;
  match.TheWorld.FixedStep();
  for (auto _ : state) match.TheWorld.FixedStep();
}
BENCHMARK(IdleArenaStep)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Skelder
