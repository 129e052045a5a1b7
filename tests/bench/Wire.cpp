// Links: engine core net input skills
#include <benchmark/benchmark.h>

#include "core/BiomeMap.h"
#include "input/GameInputs.h"

using namespace Skelder;

// The message that a player who walks and aims sends on every third tick: three moves and three aims. They
// are written and read again.
static void InputBatch(benchmark::State& state) {
  const MoveGameInput move({0.6f, 0.8f}, Tick(70000));
  const AimGameInput aim({0.6f, 0.8f}, InventorySlotType::FirstWeapon, false, true);
  const GameInput* inputs[] = {&move, &aim, &move, &aim, &move, &aim};
  for (auto _ : state) {
    std::vector<InputDataStruct> batch;
    batch.reserve(std::size(inputs));
    for (const GameInput* input : inputs) batch.push_back(input->GetInputDataStruct());
    for (const InputDataStruct& data : ToValue<std::vector<InputDataStruct>>(ToBytes(batch)))
      benchmark::DoNotOptimize(CreateGameInput(data, Tick(70003)));
  }
}
BENCHMARK(InputBatch);

static void BiomeLookup(benchmark::State& state) {
  BiomeMap map(400, 1, [](const BoundBox& box) {
    return static_cast<int>(box.Left) / 9 % 2 ? BiomeCell{BiomeType::BushDefault, 1} : BiomeCell{};
  });
  float x = -199;
  for (auto _ : state) {
    x = x > 190 ? -199 : x + 3.7f;
    benchmark::DoNotOptimize(map.GetValue(x, -x));
  }
}
BENCHMARK(BiomeLookup);
