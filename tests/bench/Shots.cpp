// Links: test_support skills match_client
#include <benchmark/benchmark.h>

#include "characters/HealthController.h"
#include "support/FightMatch.h"

namespace Skelder {
namespace {

// 20 animals who see each other, walk, and always use all their weapons.
struct Battle : FightMatch {
  Battle() {
    static constexpr const char* Animals[] = {"cat",   "turtle",  "gorilla", "shark",   "chameleon",
                                              "panda", "giraffe", "lion",    "penguin", "salamander"};
    for (int i = 0; i < 20; i++) {
      Vec3 place{static_cast<float>(i % 5) * 3, 0, static_cast<float>(i / 5) * 3};
      Clients.push_back(&Join("player" + std::to_string(i), Animals[i % 10], place));
      SceneObject& player = PlayerOf(*Clients.back());
      player.Get<HealthController>()->CantDie = true;
      player.Get<MovementController>()->AddKnockBackLock();
      for (SkillCategory weapon : {SkillCategory::Spear, SkillCategory::Bow, SkillCategory::Gun})
        if (player.Get<GameInventoryController>()->SupportsCategory(weapon)) Arm(player, weapon);
      Clients.back()->Player()->Add<Steering>();
    }
    Seconds(3);
  }
  void Fight(int step) {
    Random random(static_cast<uint64_t>(step / 60 + 1));
    for (Participant* client : Clients) {
      float angle = random.Range(0.f, 2 * Pi);
      if (step % 60 == 0) client->Player()->Get<Steering>()->Direction = {std::cos(angle), std::sin(angle)};
      auto& inventory = *client->Player()->Get<GameInventoryController>();
      for (InventorySlotType slot : GameInventoryController::WeaponsSlots)
        if (inventory.CanUseSkill(slot)) client->Player()->Get<GameInputController>()->AddAutoAimInput(slot);
    }
  }
  std::vector<Participant*> Clients;
};

void ServerStepWithShooters(benchmark::State& state) {
  Battle battle;
  int step = 0;
  uint64_t before = battle.Wire.Sent().Bytes;
  for (auto _ : state) {
    state.PauseTiming();
    battle.Fight(step++);
    battle.Time.Seconds += Clock::FixedStepSeconds;
    for (auto* client : battle.Clients) client->TheWorld.Advance(Clock::FixedStepSeconds);
    state.ResumeTiming();
    battle.Server.TheWorld.FixedStep();
  }
  state.counters["bytes/s"] = static_cast<double>(battle.Wire.Sent().Bytes - before) / step * 60 / 20;
}
BENCHMARK(ServerStepWithShooters)->Unit(benchmark::kMicrosecond)->Iterations(3600);

}  // namespace
}  // namespace Skelder
