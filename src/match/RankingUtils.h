#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace Skelder {

namespace RankingConstants {
inline constexpr int32_t TrophiesBegginers = 1000;  // below this, a loss is softened in proportion
inline constexpr int32_t TrophiesCte = 3;           // added to every result, so that playing pays
inline constexpr float TrophiesSlope = 0.082f;      // trophies per point of score difference
inline constexpr float WorsePlayersPercent = 0.5f;  // share of the worse-placed players that still count
inline constexpr int32_t TrophiesMin = 6;           // what one opponent can be worth
inline constexpr int32_t TrophiesMax = 47;
inline constexpr int32_t TrophiesEven = 30;  // an equal opponent
inline constexpr std::array<float, 3> TrophiesPlaceMult = {4.5f, 3.0f, 1.5f};
}  // namespace RankingConstants

// How many trophies a match wins or costs. Scores are trophies with the character played. The mix of single
// and double precision and every rounding are part of the result.
namespace RankingUtils {

// The trophy change of a player who leaves now. `aliveScore`: one entry for each opposing side still alive;
// `deadScore`: one for each eliminated, from the last to fall to the first.
int32_t GetScoreDelta(int32_t playerScore, int32_t maxPlayers, const std::vector<int32_t>& aliveScore,
                      const std::vector<int32_t>& deadScore);

// The trophies that one opponent is worth: with `signal` 1 as a win, with -1 as a loss.
double ScoreFormula(int32_t playerScore, int32_t enemyScore, int32_t signal);

// Above 0.5 for a player weaker than the field, below it for a stronger one.
double GetLossCoefficient(const std::vector<int32_t>& scores, int32_t playerScore);

struct BetterAndEquals {
  int32_t Better = 0;
  int32_t Equal = 0;
};
BetterAndEquals FindBetterAndEquals(int32_t score, const std::vector<int32_t>& otherScores);
double GetExpectedPos(double better, double equal);

// Opponents beyond this place neither give nor take trophies.
int32_t CalculateHowManyPlayersMatters(int32_t playerScore, int32_t maxPlayers,
                                       const std::vector<int32_t>& otherScores);

// The weight of a place. With `alive` opponents left the player's own place is `alive`, which weighs nothing.
double TrophyMult(int32_t placeIndex, int32_t alive);

double ScoreNormalization(int32_t playerScore, double score, double lossCoefficient);

}  // namespace RankingUtils
}  // namespace Skelder
