#include "characters/HealthRules.h"

#include <gtest/gtest.h>

namespace Skelder::HealthRules {
namespace {

TEST(HealthRulesTest, LevelsScaleDamage) {
  struct Case {
    int32_t Attacker;
    std::optional<int32_t> Own;
    int32_t Expected;
  };
  const Case cases[] = {
      {5, 4, 115}, {4, 5, 86}, {2, 0, 125}, {0, 2, 79}, {60, 0, 149}, {0, 3, 75}, {9, std::nullopt, 100},
      {-1, 3, 100}};
  for (const Case& c : cases)
    EXPECT_EQ(ScaleByLevel(100, c.Attacker, c.Own), c.Expected)
        << c.Attacker << " hits " << c.Own.value_or(-1);
}

TEST(HealthRulesTest, ShieldsAbsorbScaleAndWearDown) {
  struct Case {
    ShieldPoints Shield;
    int32_t Damage, Passed, Left;
  };
  const Case cases[] = {
      {{30}, 50, 20, 0},        {{30}, 10, 0, 20},           {{20, true}, 15, 15, 20},
      {{20, true}, 50, 30, 20}, {{0, false, 0.5f}, 9, 4, 0}, {{10, false, 0.5f}, 9, 0, 6},
      {{30}, 0, 0, 30},
  };
  for (Case c : cases) {
    EXPECT_EQ(PassShield(c.Damage, c.Shield), c.Passed);
    EXPECT_EQ(c.Shield.Protection, c.Left);
  }
}

TEST(HealthRulesTest, ARescuerGivesItsShareWithinLimits) {
  EXPECT_EQ(RevivedHealth(200, 0.9f, 0.2f, 0.5f), 100);
  EXPECT_EQ(RevivedHealth(200, 0.1f, 0.2f, 0.5f), 40);
  EXPECT_EQ(RevivedHealth(200, 0.3f, 0.2f, 0.5f), 60);
  EXPECT_EQ(RevivedHealth(275, std::nullopt, 0.2f, 0.5f), 138);
}

}  // namespace
}  // namespace Skelder::HealthRules
