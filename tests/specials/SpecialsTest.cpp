#include <gtest/gtest.h>

#include "characters/SlowMovementApplier.h"
#include "characters/VisibilityController.h"
#include "skills/specials/LastingSpecial.h"
#include "support/FightMatch.h"

namespace Skelder {
namespace {

int32_t LostBy(const SceneObject& player) {
  const auto& health = *player.Get<HealthController>();
  return health.MaxHealth() - health.CurrentHealth();
}

// What a special can change about its player.
std::string StateOf(const SceneObject& player) {
  const auto& movement = *player.Get<MovementController>();
  const auto& inventory = *player.Get<GameInventoryController>();
  const auto& visibility = *player.Get<VisibilityController>();
  return "speed " + std::to_string(movement.Speed()) + ", locks " + std::to_string(movement.MovementLocks()) +
         ", pushed " + std::to_string(!movement.IsKnockBackLocked()) + ", invincible " +
         std::to_string(player.Get<HealthController>()->Invincible()) + ", range " +
         std::to_string(inventory.RangeWeaponModifier()) + ", buffers " +
         std::to_string(inventory.IsInventoryInBufferMode()) + ", sight " +
         std::to_string(visibility.AdditionalRangeVisibility()) + ", hidden " +
         std::to_string(visibility.HasType(VisibilityType::InvisibilitySpecial));
}

// On a line as players have it.
struct SpecialsMatch : FightMatch {
  SpecialsMatch() : FightMatch(0.05, 0.02) {}

  bool Press(TestMatch::Participant& client, Vec2 direction = {0, 1}) {
    return client.Player()->Get<GameInputController>()->AddInput(
        SpecialGameInput(direction, client.Core().GameLoop->Tick()), true, true);
  }
  void Cancel(TestMatch::Participant& client) {
    client.Player()->Get<GameInputController>()->AddInput(CancelSkillGameInput(InventorySlotType::Special),
                                                          true, true);
  }
};

// All that lasts, against all that can end it.
TEST(SpecialsTest, EndsOnceAndGivesBackWhatItTook) {
  enum Way { Time, Shot, Hit, Cancelled, Killed };
  struct Case {
    const char* Animal;
    std::vector<Way> Ends;
    double Seconds;  // at most
  };
  const Case cases[] = {
      {"turtle", {Time, Shot, Cancelled}, 4},
      {"chameleon", {Time, Shot, Hit, Cancelled, Killed}, 8},
      {"giraffe", {Time, Hit, Cancelled, Killed}, 10},
      {"gorilla", {Time, Killed}, 0.7},
      {"lion", {Time, Killed}, 0.7},
      {"penguin", {Time, Shot, Killed}, 5},
      {"shark", {Time, Killed}, 0.6},
  };
  for (const Case& each : cases) {
    for (Way way : each.Ends) {
      SCOPED_TRACE(std::string(each.Animal) + ", way " + std::to_string(way));
      SpecialsMatch match;
      auto& client = match.Join(each.Animal + std::to_string(way), each.Animal, {0, 0, 0});
      SceneObject& player = match.PlayerOf(client);
      auto weapon =
          match.Arm(player, player.Get<GameInventoryController>()->GetAvailableWeaponList().front());
      match.Seconds(1);
      const std::string before = StateOf(player), seenBefore = StateOf(*client.Player());
      auto& special = *player.Get<LastingSpecial>();

      ASSERT_TRUE(match.Press(client));
      auto& seen = *client.Player()->Get<LastingSpecial>();
      for (int i = 0; i < 60 && !(special.IsActive() && seen.IsActive()); i++) match.Steps(1);
      ASSERT_TRUE(special.IsActive());
      ASSERT_TRUE(seen.IsActive());
      EXPECT_FALSE(match.Press(client)) << "it runs already";
      if (way == Time) match.Seconds(each.Seconds);
      if (way == Shot) match.Shoot(client, {0, 1}, weapon);
      if (way == Hit) ReceiveHit(player, {.Damage = 1});
      if (way == Cancelled) match.Cancel(client);
      if (way == Killed)
        player.Get<HealthController>()->TakeDamage(100000, nullptr, ChangeHealthOrigin::DamageRedZone);
      match.Seconds(1);

      EXPECT_FALSE(special.IsActive());
      EXPECT_FALSE(seen.IsActive());
      if (way != Killed) {
        EXPECT_EQ(StateOf(player), before);
        EXPECT_EQ(StateOf(*client.Player()), seenBefore);
      } else {
        EXPECT_EQ(player.Get<MovementController>()->MovementLocks(), 0);
      }
    }
  }
}

TEST(SpecialsTest, WhatMovesTakesBothSidesToTheSamePlace) {
  struct Case {
    const char* Animal;
    float Least, Most;  // units
  };
  for (const Case& each :
       {Case{"cat", 4, 8}, {"kangaroo", 7, 13}, {"gorilla", 8.5f, 9.5f}, {"shark", 6, 9}}) {
    SCOPED_TRACE(each.Animal);
    SpecialsMatch match;
    auto& client = match.Join(each.Animal, each.Animal, {0, 0, 0});
    match.Seconds(1);
    SceneObject& player = match.PlayerOf(client);
    Vec3 from = player.Position();
    ASSERT_TRUE(match.Press(client, {0, -1}));
    float apart = 0;
    for (int i = 0; i < 150; i++) {
      match.Steps(1);
      apart = std::max(apart, (client.Player()->Position() - player.Position()).Length());
    }
    float way = (player.Position() - from).Length();
    EXPECT_GT(way, each.Least);
    EXPECT_LT(way, each.Most);
    EXPECT_LT((client.Player()->Position() - player.Position()).Length(), 0.2f);
    RecordProperty(std::string(each.Animal) + "Apart", std::to_string(apart));
  }
}

TEST(SpecialsTest, StrikesWhoStandsInItsWay) {
  struct Case {
    const char* Animal;
    float Distance;
    bool IsStunned, Heals;
  };
  for (const Case& each :
       {Case{"gorilla", 9, false, false}, {"lion", 4, true, false}, {"shark", 4, false, true}}) {
    SCOPED_TRACE(each.Animal);
    SpecialsMatch match;
    auto& client = match.Join(each.Animal, each.Animal, {0, 0, 0}, each.Animal);
    auto& victim = match.Join(std::string(each.Animal) + "'s", "panda", {0, 0, each.Distance});
    auto& mate =
        match.Join(std::string(each.Animal) + "'s mate", "panda", {1.2f, 0, each.Distance + 1}, each.Animal);
    match.Seconds(1);
    SceneObject& player = match.PlayerOf(client);
    player.Get<HealthController>()->TakeDamage(300, nullptr, ChangeHealthOrigin::DamageRedZone);
    int32_t lost = LostBy(player);
    ASSERT_TRUE(match.Press(client));
    int32_t most = 0;
    bool stunned = false;
    for (int i = 0; i < 90; i++) {
      match.Steps(1);
      most = std::max(most, LostBy(match.PlayerOf(victim)));
      stunned |= match.PlayerOf(victim).Get<MovementController>()->IsLocked();
    }
    EXPECT_GT(most, 50);
    EXPECT_EQ(stunned, each.IsStunned);
    EXPECT_EQ(LostBy(match.PlayerOf(mate)), 0);
    EXPECT_EQ(LostBy(player) < lost - 100, each.Heals);
  }
}

}  // namespace
}  // namespace Skelder
