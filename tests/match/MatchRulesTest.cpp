#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/AssetBundleLibrary.h"
#include "core/GameConfig.h"
#include "match/LocalPopulation.h"
#include "match/MatchMaker.h"
#include "match/MatchResults.h"
#include "match/RedZone.h"

namespace Skelder {
namespace {

using testing::ElementsAre;

TEST(RedZone, ShrinksInTwoPhasesToItsEnd) {
  RedZone zone({}, {}, true, {{50, 0, 0}, {500, 0, 0}, {60, 0, 0}});
  EXPECT_TRUE(zone.IsPositionSafe({9999, 0, 0}));
  struct {
    int Second;
    float Radius;
    int Damage;
  } expected[] = {{30, 396, 5},  {31, 361.5f, 5}, {60, 234.2f, 6}, {150, 92.1f, 10},
                  {200, 40, 14}, {300, 4.5f, 26}, {330, 0, 30},    {340, 0, 30}};
  Ticks now;
  Vec3 centre;
  float radius = 396;
  for (const auto& at : expected) {
    for (; now <= Ticks(at.Second * 60); now = now + Ticks(1)) {
      zone.Update(now);
      EXPECT_LE(Distance(zone.Position(), centre), radius - zone.Radius() + 0.001f)
          << "each circle lies in the last";
      centre = zone.Position(), radius = zone.Radius();
    }
    EXPECT_NEAR(zone.Radius(), at.Radius, 0.05f) << at.Second;
    EXPECT_EQ(zone.Damage(), at.Damage) << at.Second;
  }
  EXPECT_GT(centre.x, 40) << "it wanders to the markers within reach";
}

TEST(RedZone, ReachesItsLastRadiusAtItsEndAndKeepsIt) {
  const RedZoneData shrinking{.InitialRadius = 100, .Phase2Radius = 50, .FinalRadius = 20},
      resting{.InitialRadius = 30, .Phase2Radius = 30, .FinalRadius = 30};
  RedZone zone(shrinking, {}, true, {}), still(resting, {}, true, {});
  for (Ticks now; now < shrinking.TotalDurationTicks() + Ticks(60); now = now + Ticks(1)) {
    zone.Update(now), still.Update(now);
    ASSERT_EQ(zone.Radius() > 20, now < shrinking.TotalDurationTicks()) << now.Seconds();
    ASSERT_TRUE(still.IsPositionSafe({29, 0, 0})) << now.Seconds();
  }
}

TEST(RedZone, HitsWhoeverStaysOutside) {
  std::vector<int> hits, spared;
  for (int tick = 1; tick <= 40; tick++) {
    if (IsHitByRedZone(Ticks(tick), Ticks(0), Ticks(12))) hits.push_back(tick);
    if (IsHitByRedZone(Ticks(tick), Ticks(20), Ticks(12))) spared.push_back(tick);
  }
  EXPECT_THAT(hits, ElementsAre(13, 26, 39));
  EXPECT_THAT(spared, ElementsAre(33));
}

// In these matches the last enemies die by themselves, so a player who survives the fire for long wins.
TEST(RedZone, ItsFireIsSoonDeadlyInTheFirstMatches) {
  const auto content = AssetBundleLibrary::OpenLocalBundle();
  AssetBundleWrapper bundle(content);
  GameConfig config(bundle);
  const auto lostIn = [&](GameMode mode) {
    config.SetGameModeRuleSet(mode);
    const RedZoneData& data = *config.ActualRuleset().RedZoneData;
    RedZone zone(data, {}, false, {});
    constexpr Ticks from(140 * 60), soon(75 * 60);
    int32_t lost = 0;
    for (Ticks now; now < from + soon; now = now + Ticks(1)) {
      zone.Update(now);
      if (IsHitByRedZone(now - from, Ticks(0), data.TicksToGiveDamage())) lost += zone.Damage();
    }
    return lost;
  };
  int32_t sturdiest = 0;
  for (const CharacterObject* animal : config.CharactersConfig.CharacterObjects())
    sturdiest = std::max(sturdiest, animal->MaxHealth * 3 / 2);  // newcomers have half as much again
  EXPECT_GE(lostIn(GameMode::Train), sturdiest) << "the zone of these matches hurts too little";
  EXPECT_GT(lostIn(GameMode::Train), lostIn(GameMode::Solo))
      << "newcomers survive the fire longer than others";
}

TEST(Lobby, FillsUpAndMakesRoomForPeople) {
  const Lobby solo{{}, 1, 20};
  EXPECT_EQ(solo.WantedPlaces(Ticks(1200)), 6u);
  EXPECT_EQ(solo.WantedPlaces(Ticks(800)), 13u);
  EXPECT_EQ(solo.WantedPlaces(Ticks(400)), 20u);
  EXPECT_EQ(solo.WantedPlaces(Ticks(0)), 20u);

  // "Robots" is a team of people, although its name looks like that of a team of bots.
  Lobby duo{{{"Robots", false}, {"Bot1", true}, {"Bot1", true}}, 2, 2};
  EXPECT_EQ(duo.FindTeamForBot(), "Robots");
  EXPECT_EQ(duo.FindBotToReplace("Robots"), std::nullopt);
  EXPECT_EQ(duo.FindBotToReplace("blue"), 1u);
  duo.Places.push_back({"Robots", true});
  EXPECT_EQ(duo.FindTeamForBot(), std::nullopt);
  EXPECT_EQ(duo.FindBotToReplace("Robots"), 3u);
  duo.Places = {{"red", false}, {"red", true}, {"Bot1", true}, {"Bot1", true}};
  EXPECT_EQ(duo.FindBotToReplace("blue"), 2u) << "a person keeps its mate";
  duo.Places = {{"red", false}, {"red", true}, {"blue", false}};
  EXPECT_EQ(duo.FindBotToReplace("green"), std::nullopt) << "a place is free";
  duo.Places = {{"red", false}, {"red", false}, {"blue", false}, {"blue", true}};
  EXPECT_EQ(duo.FindBotToReplace("green"), 3u) << "nobody is turned away";
  duo.Places.pop_back();
  EXPECT_EQ(duo.FindTeamForBot(), "blue");
}

TEST(MatchResults, FollowPlaceKillsAndKindOfMatch) {
  MatchStanding standing{.AliveTeams = 3,
                         .Guards = 2,
                         .Kills = 1,
                         .SecondsSurvived = 95,
                         .TrophiesDelta = -7,
                         .MaxGoldToWin = 100,
                         .GoldTimeFactor = 0.1f,
                         .ChestUnitsToWinReward = 50,
                         .NextChest = "silver"};
  auto points = [](int32_t placement, int32_t kills) { return 100 - placement * 10 + kills; };
  auto result = [&](MatchType type = MatchType::Server) { return CalculateResult(type, standing, points); };
  EXPECT_EQ(result().Told.RankPosition, 6);
  EXPECT_EQ(result().Told.Gold, 9);
  EXPECT_EQ(result().Told.Chest, "");
  EXPECT_EQ(result().ChestUnits, 41);
  standing.AliveTeams = 0;
  EXPECT_EQ(result().Told.Chest, "silver");
  EXPECT_TRUE(result().ReceiveChest);
  standing.Kills = 0;
  EXPECT_EQ(result().Told.Chest, "killNeeded");
  EXPECT_FALSE(result().ReceiveChest);
  standing.ChestUnitsToWinReward = -1;
  EXPECT_EQ(result().Told.Chest, "");
  standing.MaxGoldToWin = 5;
  EXPECT_EQ(result().Told.Gold, 5);
  EXPECT_EQ(result(MatchType::LocalSolo).Told.TrophiesDelta, 0);
  EXPECT_EQ(result(MatchType::TutorialMatch).Told.Chest, "tutorial");
  standing.AliveTeams = 1, standing.Guards = 0, standing.IsWinner = true;
  EXPECT_EQ(result().Told.RankPosition, 1);
}

TEST(LocalPopulation, FallsLikeThatOfAWholeMatch) {
  EXPECT_EQ(BotsLeftAt(Tick(0)), 20);
  EXPECT_EQ(BotsLeftAt(Tick(6000)), 10);
  EXPECT_EQ(BotsLeftAt(Tick(7500)), 5);
  EXPECT_EQ(GuardsLeftAt(Tick(0)), 15);
  EXPECT_EQ(GuardsLeftAt(Tick(6000)), 5);
}

}  // namespace
}  // namespace Skelder
