#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace Skelder {

namespace RankingConstants {
inline constexpr int32_t TrophiesBegginers = 1000;  // players below this score lose less
inline constexpr int32_t TrophiesCte = 3;       // added to each result, so that playing always pays a little
inline constexpr float TrophiesSlope = 0.082f;  // trophies for each point of difference in score
inline constexpr float WorsePlayersPercent = 0.5f;  // the share of worse-placed players that counts
inline constexpr int32_t TrophiesMin = 6;           // the least that one opponent is worth
inline constexpr int32_t TrophiesMax = 47;
inline constexpr int32_t TrophiesEven = 30;  // what an equally strong opponent is worth
inline constexpr std::array<float, 3> TrophiesPlaceMult = {4.5f, 3.0f, 1.5f};
}  // namespace RankingConstants

// Calculates the trophies that a player wins or loses. Scores are the trophies of the character played.
// Single and double precision and all roundings must stay as they are, because they affect the result.
namespace RankingUtils {

// Returns the change in trophies of a player who leaves the match now. `aliveScore` has one entry for each
// living opponent or team, `deadScore` one for each dead one, beginning with the last to die.
int32_t GetScoreDelta(int32_t playerScore, int32_t maxPlayers, const std::vector<int32_t>& aliveScore,
                      const std::vector<int32_t>& deadScore);

// Returns the trophies that one opponent is worth: won if `signal` is 1, lost if it is -1.
double ScoreFormula(int32_t playerScore, int32_t enemyScore, int32_t signal);

// Above 0.5 if the player is weaker than its opponents, below 0.5 if it is stronger.
double GetLossCoefficient(const std::vector<int32_t>& scores, int32_t playerScore);

struct BetterAndEquals {
  int32_t Better = 0;
  int32_t Equal = 0;
};
BetterAndEquals FindBetterAndEquals(int32_t score, const std::vector<int32_t>& otherScores);
double GetExpectedPos(double better, double equal);

// Only this many opponents affect the result.
int32_t CalculateHowManyPlayersMatters(int32_t playerScore, int32_t maxPlayers,
                                       const std::vector<int32_t>& otherScores);

// Returns the weight of a place. The player's own place, `alive`, has no weight.
double TrophyMult(int32_t placeIndex, int32_t alive);

double ScoreNormalization(int32_t playerScore, double score, double lossCoefficient);

}  // namespace RankingUtils
}  // namespace Skelder
