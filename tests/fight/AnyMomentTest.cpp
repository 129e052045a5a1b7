#include <functional>
#include <gtest/gtest.h>

#include "characters/Hit.h"
#include "characters/MainPlayerHolder.h"
#include "characters/SlowMovementApplier.h"
#include "skills/specials/LastingSpecial.h"
#include "support/FightMatch.h"

namespace Skelder {
namespace {

using Slot = InventorySlotType;

// An animal walks, shoots and uses its special at random moments, while it is pushed, stunned, slowed and in
// the water. After each round it must be free again. This also tests animals and weapons that are added
// later.
TEST(AnyMomentTest, NothingHoldsAnAnimalForEver) {
  constexpr int Rounds = 8, Steps = 480;
  const FightMatch any;
  for (const CharacterObjectData& character : any.Config->CharactersConfig.CharacterObjectsData) {
    const std::string& animal = character.Char->Key;
    SCOPED_TRACE(animal);
    FightMatch match(0.05, 0.02);
    match.Config->CharactersConfig.CheatsEnabled = true;  // some animals aren't released
    MainPlayerHolder* main = nullptr;
    match.Watch = [&](World&, MatchSpawnerClient&, MainPlayerHolder& holder) { main = &holder; };
    match.Join("owl", "panda", {0, 0, 9});
    auto& client = match.Join("fox", animal, {0, 0, 0});
    SceneObject &player = match.PlayerOf(client), &own = *client.Player();
    player.Get<HealthController>()->CantDie = true;
    auto &served = *player.Get<GameInventoryController>(), &inventory = *own.Get<GameInventoryController>();
    for (SkillCategory weapon : served.GetAvailableWeaponList()) match.Arm(player, weapon);
    auto& thumb = own.Add<Steering>();
    GameInputHolder& inputs = main->InputHolder;
    Random random(1);
    const auto way = [&] {
      const float angle = random.Range(0.f, 2 * Pi);
      return Vec2{std::cos(angle), std::sin(angle)};
    };
    const auto shoot = [&](Slot slot) {
      if (inventory.CanUseSkill(slot)) return inputs.AutoAimInput(slot);
      inputs.BufferInput(inventory.RemainingTimeToUseSkill(slot), way(), slot, false);
    };
    bool swims = false;
    const auto swim = [&](bool enters) {
      if (std::exchange(swims, enters) == enters) return;
      for (SceneObject* side : {&player, &own})
        side->Each<ILake>([&](ILake& lake) { enters ? lake.StartSwimming() : lake.StopSwimming(); });
    };
    const std::vector<std::function<void()>> events = {
        [&] { thumb.Direction = way(); },
        [&] { thumb.Direction = {}; },
        [&] { shoot(Slot::FirstWeapon); },
        [&] { shoot(Slot::SecondWeapon); },
        [&] { shoot(Slot::ThirdWeapon); },
        [&] { inputs.AddDynamicAimInput(way(), Slot::SecondWeapon, false); },
        [&] { inputs.SpecialInputDown(way()); },
        [&] { inputs.SpecialCanceled(); },
        [&] { ReceiveHit(player, {.Damage = 10, .KnockBackForce = 12, .Direction = ToVector3(way())}); },
        [&] { player.Get<MovementController>()->StunMovement(Ticks(60)); },
        [&] { player.Get<MovementController>()->LockMovement(Ticks(20)); },
        [&] { player.Get<SlowMovementApplier>()->OnApplySlow(0.3f, 2, Ticks(90)); },
        [&] { swim(!swims); },
    };
    match.Seconds(1);
    const float speed = player.Get<MovementController>()->Speed();
    for (int round = 0; round < Rounds; round++) {
      SCOPED_TRACE(round);
      for (int step = 0; step < Steps; step++) {
        if (random.Value() < 0.05f)
          events[static_cast<size_t>(random.Range(0, static_cast<int>(events.size())))]();
        match.Steps(1);
      }
      thumb.Direction = {};
      swim(false);
      match.Seconds(2);
      if (auto* special = player.Get<LastingSpecial>()) special->End();
      match.Seconds(4);
      for (SceneObject* side : {&player, &own}) {
        EXPECT_FALSE(side->Get<MovementController>()->IsLocked());
        EXPECT_EQ(side->Get<MovementController>()->Speed(), speed);
      }
      EXPECT_LT(Distance(own.Position(), player.Position()), 0.3f);
      for (Slot slot : GameInventoryController::WeaponsSlots) {
        const int32_t before = served.GetSkillUsedId(slot);
        EXPECT_TRUE(inventory.CanUseSkill(slot)) << NameOf(slot);
        inputs.AutoAimInput(slot);
        match.Seconds(2);
        EXPECT_GT(served.GetSkillUsedId(slot), before) << NameOf(slot);
      }
    }
  }
}

}  // namespace
}  // namespace Skelder
