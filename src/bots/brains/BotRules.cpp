#include "bots/brains/BotRules.h"

#include <algorithm>
#include <cmath>

#include "engine/Numbers.h"

namespace Skelder::BotRules {

double TargetScore(float distance, bool isGuard, const BotProfileConfig& profile, Random& random) {
  const double weight =
      isGuard ? profile.PositionScoreGuardMultiplier : profile.PositionScorePlayerMultiplier;
  return distance * weight * (random.Value() * 0.4 + 0.8);
}

float AttackChance(Fighter attacker, Fighter target, float distance, const BotProfileConfig& profile) {
  auto chance = [distance](float atOnce, float reach, float exponent) {
    return (1 - std::pow(Clamp01(distance / reach), 1 / exponent)) * atOnce;
  };
  if (target == Fighter::Person) {
    return chance(profile.MaxAttackPlayerTargetProb, profile.MaxAttackPlayerDistance,
                  profile.AttackPlayerTargetProbExponent);
  }
  constexpr float GuardsEagerness = 4;
  const bool isEager = attacker == Fighter::Guard && target == Fighter::Bot;
  return chance(profile.MaxAttackBotTargetProb, profile.MaxAttackBotDistance,
                profile.AttackBotTargetProbExponent) *
         (isEager ? GuardsEagerness : 1);
}

float AimError(Fighter target, float lostHealth, const BotProfileConfig& profile, Random& random) {
  const bool isPerson = target == Fighter::Person;
  float degrees = isPerson ? random.Range(profile.AttackPlayerMinAngleError, profile.AttackPlayerAngleError)
                           : random.Range(profile.AttackBotMinAngleError, profile.AttackBotAngleError);
  if (isPerson) degrees *= lostHealth * (profile.AttackPlayerAngleErrorMultiplier - 1) + 1;
  return degrees * (random.Range(0, 2) == 0 ? -1.f : 1.f);
}

void Field::Add(Vec3 offset, float points) {
  _force += offset.Normalized() * points;
  _total += points;
  _count++;
}

Field::Pull Field::From(Vec3 origin) const {
  constexpr float LongestWay = 8;
  if (_count == 0) return {0, origin};
  return {_total / static_cast<float>(_count),
          origin + _force.Normalized() * std::min(_force.Length(), LongestWay)};
}

float RivalPoints(const Rival& rival, int32_t ownHealth, int ownWeapons, const BotProfileConfig& profile) {
  const auto fit = [&](int32_t points) {
    return std::clamp(points, profile.TargetMinPoints, profile.TargetMaxPoints);
  };
  const int32_t distance =
      RoundHalfEven(rival.Distance - static_cast<float>(profile.DistancePointsThreshold));
  const int32_t health =
      fit(profile.HealthPoints * (ownHealth - rival.Health) / std::max(rival.MaxHealth, 1));
  return static_cast<float>(fit(3 * ownWeapons - 9 + distance + health));
}

}  // namespace Skelder::BotRules
