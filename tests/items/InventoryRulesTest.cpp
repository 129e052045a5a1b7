#include <gtest/gtest.h>

#include "skills/inventory/InventoryRules.h"

namespace Skelder::InventoryRules {
namespace {

using enum InventorySlotType;
using SkillRarity::Common, SkillRarity::Rare, SkillRarity::Epic, SkillRarity::Unique;
constexpr SkillRarity Plain = SkillRarity::None;

TEST(InventoryRulesTest, WhatMayBeTakenUpAndWhereItGoes) {
  const SlotMask both = MaskOf(FirstConsumable) | MaskOf(SecondConsumable);
  struct Case {
    const char* What;
    SkillCategory Category;
    std::vector<Place> Places;
    SkillRarity Rarity;
    SlotMask Asked;
    bool CanCollect;
    SlotMask Offered;
    InventorySlotType Slot;
  } cases[] = {
      {"a free slot", SkillCategory::Bow, {{SecondWeapon, {}}}, Common, 0, true, 0, SecondWeapon},
      {"a better weapon", SkillCategory::Bow, {{SecondWeapon, Rare}}, Epic, 0, true, 0, SecondWeapon},
      {"an equal one is only offered",
       SkillCategory::Bow,
       {{SecondWeapon, Rare}},
       Rare,
       0,
       false,
       MaskOf(SecondWeapon),
       SecondWeapon},
      {"and taken when asked for",
       SkillCategory::Bow,
       {{SecondWeapon, Rare}},
       Rare,
       MaskOf(SecondWeapon),
       true,
       0,
       SecondWeapon},
      {"no consumable is better",
       SkillCategory::Consumable,
       {{FirstConsumable, Plain}, {SecondConsumable, Plain}},
       Epic,
       0,
       false,
       both,
       FirstConsumable},
      {"the owner names the consumable that stays",
       SkillCategory::Consumable,
       {{FirstConsumable, Plain}, {SecondConsumable, Plain}},
       Epic,
       MaskOf(FirstConsumable),
       true,
       MaskOf(SecondConsumable),
       SecondConsumable},
      {"nothing for it", SkillCategory::Gun, {}, Epic, 0, false, 0, InventorySlotType::None},
  };
  for (const Case& c : cases) {
    Exchanges exchanges{.Asked = c.Asked};
    EXPECT_EQ(CanCollect(c.Places, c.Category, c.Rarity, exchanges), c.CanCollect) << c.What;
    EXPECT_EQ(exchanges.Possible, c.Offered) << c.What;
    EXPECT_EQ(SlotFor(c.Places, c.Category, exchanges.Possible), c.Slot) << c.What;
  }
  EXPECT_EQ(SlotFor(cases[4].Places, SkillCategory::Consumable, 0), InventorySlotType::None)
      << "it wasn't offered";
}

TEST(InventoryRulesTest, WhenASkillIsReady) {
  Readiness skill{.AvailableAt = Tick(536)};
  auto firstTick = [&](bool (*isReady)(const Readiness&, Tick)) {
    for (Tick now(400);; now = now + Ticks(1))
      if (isReady(skill, now) || now == Tick(900)) return now;
  };
  EXPECT_EQ(firstTick(CanAim), Tick(507));
  EXPECT_EQ(firstTick(CanUse), Tick(537));
  skill.Buffered = Ticks(20);
  EXPECT_EQ(firstTick(CanUse), Tick(557));
  skill.IsLunging = true;
  EXPECT_EQ(firstTick(CanAim), Tick(557));
  EXPECT_EQ(firstTick(CanUse), Tick(900));
  EXPECT_EQ(TicksToCollect(Unique, 0, Ticks(90)), Ticks(180));
  EXPECT_EQ(TicksToCollect(Rare, 128, Ticks(90)), Ticks(45));
}

}  // namespace
}  // namespace Skelder::InventoryRules
