#include "match/RankingUtils.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>

#include "engine/Numbers.h"

namespace Skelder::RankingUtils {
using namespace RankingConstants;

namespace {

double TwoDecimals(double value) {
  return std::nearbyint(value * 100) / 100;
}

float ClampTerm(float value) {
  return std::clamp(value, static_cast<float>(TrophiesMin), static_cast<float>(TrophiesMax));
}

}  // namespace

double ScoreFormula(int32_t playerScore, int32_t enemyScore, int32_t signal) {
  double difference = TwoDecimals(signal * (static_cast<double>(enemyScore) - playerScore));
  return ClampTerm(static_cast<float>(difference * TrophiesSlope + TrophiesEven));
}

double GetLossCoefficient(const std::vector<int32_t>& scores, int32_t playerScore) {
  int64_t sum = std::accumulate(scores.begin(), scores.end(), int64_t{0});
  float mean = static_cast<float>(sum) / static_cast<float>(scores.size());
  float term = ClampTerm((static_cast<float>(playerScore) - mean) * TrophiesSlope + TrophiesEven);
  constexpr double twice = 2.0 * TrophiesEven;
  return TwoDecimals((twice - TwoDecimals(term)) / twice);
}

BetterAndEquals FindBetterAndEquals(int32_t score, const std::vector<int32_t>& otherScores) {
  BetterAndEquals found;
  for (int32_t other : otherScores) {
    if (other > score) ++found.Better;
    if (other == score) ++found.Equal;
  }
  return found;
}

double GetExpectedPos(double better, double equal) {
  return better + 1 + equal * 0.5;
}

int32_t CalculateHowManyPlayersMatters(int32_t playerScore, int32_t maxPlayers,
                                       const std::vector<int32_t>& otherScores) {
  auto [better, equal] = FindBetterAndEquals(playerScore, otherScores);
  auto expected = static_cast<float>(GetExpectedPos(better, equal));
  return RoundUp(expected + (static_cast<float>(maxPlayers) - expected) * WorsePlayersPercent);
}

double TrophyMult(int32_t placeIndex, int32_t alive) {
  constexpr auto weights = static_cast<int32_t>(TrophiesPlaceMult.size());
  if (placeIndex == alive) return 0;
  // The player's own place uses up none of the weights.
  if (placeIndex > alive && alive < weights) --placeIndex;
  return placeIndex < weights ? TrophiesPlaceMult[placeIndex] : 1;
}

double ScoreNormalization(int32_t playerScore, double score, double lossCoefficient) {
  double result = TrophiesCte + score;
  if (result >= 0) return result;
  return result * std::min(1.0f, static_cast<float>(playerScore) / TrophiesBegginers) * lossCoefficient;
}

int32_t GetScoreDelta(int32_t playerScore, int32_t maxPlayers, const std::vector<int32_t>& aliveScore,
                      const std::vector<int32_t>& deadScore) {
  std::vector<int32_t> alive = aliveScore;
  std::sort(alive.begin(), alive.end(), std::greater<>());
  std::vector<int32_t> others = alive;
  others.insert(others.end(), deadScore.begin(), deadScore.end());

  int32_t counted = CalculateHowManyPlayersMatters(playerScore, maxPlayers, others);
  auto ownPlace = static_cast<int32_t>(alive.size());
  double weights = 0, total = 0;
  auto add = [&](int32_t place, int32_t enemyScore, int32_t signal) {
    double weight = TrophyMult(place, ownPlace);
    weights += weight;
    total += signal * weight * ScoreFormula(playerScore, enemyScore, signal);
  };

  int32_t place = 0;
  for (int32_t score : alive) {
    if (place >= counted) break;
    add(place++, score, -1);
  }
  for (int32_t score : deadScore) {
    if (place + 1 >= counted) break;
    add(++place, score, 1);
  }
  if (weights == 0) return 0;

  double result = ScoreNormalization(playerScore, total / weights, GetLossCoefficient(others, playerScore));
  return RoundHalfEven(static_cast<double>(static_cast<float>(result)) + 0.0001);
}

}  // namespace Skelder::RankingUtils
