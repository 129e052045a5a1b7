#include <algorithm>
#include <gtest/gtest.h>

#include "match/MatchTypes.h"
#include "match/RankingUtils.h"

namespace Skelder {
namespace {

TEST(RankingUtils, TrophyChangeOfAMatch) {
  struct Case {
    const char* What;
    int32_t Player, MaxPlayers;
    std::vector<int32_t> Alive, Dead;
    int32_t Change;
  };
  const std::vector<int32_t> nineteenEquals(19, 1000);
  std::vector<int32_t> tenEquals(19, 200);
  std::fill_n(tenEquals.begin(), 10, 1000);
  const Case cases[] = {
      {"the stake at the start of a full match of equals", 1000, 20, nineteenEquals, {}, -13},
      {"the same stake for a beginner is a fraction", 300, 20, std::vector<int32_t>(19, 300), {}, -4},
      {"a winner", 1000, 20, {}, {800, 1000, 1100}, 26},
      {"third of five", 1000, 20, {1200, 900}, {800, 1000}, -4},
      {"the order of the living does not matter", 1000, 20, {900, 1200}, {800, 1000}, -4},
      {"a winner whose equals make more of the weaker players count", 1000, 20, {}, tenEquals, 30},
      {"nobody to play against", 1000, 20, {}, {}, 0},
      {"a winner without trophies loses none", 0, 2, {}, {0}, 33},
      {"a loser without trophies has none to lose", 0, 2, {0}, {}, 0},
  };
  for (const Case& c : cases)
    EXPECT_EQ(RankingUtils::GetScoreDelta(c.Player, c.MaxPlayers, c.Alive, c.Dead), c.Change) << c.What;
}

TEST(RankingUtils, WeightsSkipTheOwnPlace) {
  auto weights = [](int32_t alive) {
    std::vector<double> all;
    for (int32_t place = 0; place < 7; ++place) all.push_back(RankingUtils::TrophyMult(place, alive));
    return all;
  };
  EXPECT_EQ(weights(0), (std::vector<double>{0, 4.5, 3, 1.5, 1, 1, 1}));
  EXPECT_EQ(weights(2), (std::vector<double>{4.5, 3, 0, 1.5, 1, 1, 1}));
  EXPECT_EQ(weights(5), (std::vector<double>{4.5, 3, 1.5, 1, 1, 0, 1}));
}

TEST(RankingUtils, OneOpponentsTermIsClamped) {
  EXPECT_EQ(RankingUtils::ScoreFormula(1000, 1000, -1), 30);
  EXPECT_NEAR(RankingUtils::ScoreFormula(1000, 1200, -1), 13.6, 1e-4);
  EXPECT_NEAR(RankingUtils::ScoreFormula(1000, 1200, 1), 46.4, 1e-4);
  EXPECT_EQ(RankingUtils::ScoreFormula(1000, 1208, 1), 47);
  EXPECT_EQ(RankingUtils::ScoreFormula(0, 5000, -1), 6);
}

TEST(MatchTypes, OnlyLobbyModesHaveABackendName) {
  EXPECT_EQ(GameModeString(GameMode::Solo), "solo");
  EXPECT_EQ(GameModeString(GameMode::Duo), "duo");
  EXPECT_EQ(GameModeString(GameMode::Train), "train");
  EXPECT_THROW(GameModeString(GameMode::Onboarding), std::out_of_range);
  EXPECT_THROW(GameModeString(GameMode::Test), std::out_of_range);
}

TEST(MatchTypes, Predicates) {
  struct Case {
    MatchType Type;
    bool Local, Closeable, Onboarding, Tutorial, Results;
  };
  using enum MatchType;
  const Case cases[] = {
      {None, false, false, false, false, true},
      {TutorialOnboarding, true, false, true, true, false},
      {Server, false, false, false, false, true},
      {MultiplayerSolo, false, false, false, false, true},
      {MultiplayerTeam, false, false, false, false, true},
      {LocalSolo, true, true, false, false, false},
      {LocalTeam, true, true, false, false, false},
      {LocalTryChar, true, true, false, false, false},
      {TutorialMatch, true, false, false, true, true},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(static_cast<int>(c.Type));
    EXPECT_EQ(IsLocalMatch(c.Type), c.Local);
    EXPECT_EQ(CloseableMatch(c.Type), c.Closeable);
    EXPECT_EQ(IsOnboardingMatch(c.Type), c.Onboarding);
    EXPECT_EQ(IsTutorialMatch(c.Type), c.Tutorial);
    EXPECT_EQ(ShouldShowResultsView(c.Type), c.Results);
  }
}

}  // namespace
}  // namespace Skelder
