#include "characters/HealthRules.h"

#include <algorithm>
#include <cmath>

#include "engine/Numbers.h"

namespace Skelder::HealthRules {

namespace {
constexpr float FirstStep = 0.15f;  // what the first level adds
constexpr float Limit = 0.5f;       // the most that all levels together add
}  // namespace

int32_t ScaleByLevel(int32_t damage, int32_t attackerLevel, std::optional<int32_t> ownLevel) {
  if (!ownLevel || *ownLevel < 0 || attackerLevel < 0) return damage;
  int32_t difference = attackerLevel - *ownLevel;
  double added = (1 - std::pow(1 - FirstStep / Limit, std::abs(difference))) / (FirstStep / Limit);
  double factor = 1 + FirstStep * added;
  return Truncate(difference > 0 ? damage * factor : damage / factor);
}

int32_t Protect(int32_t damage, const ShieldPoints& shield) {
  if (damage < 1) return 0;
  if (shield.Infinite) return shield.Protection < damage ? shield.Protection : 0;
  return std::min(damage, shield.Protection);
}

int32_t PassShield(int32_t damage, ShieldPoints& shield) {
  if (shield.DamageMultiplier > 0 && shield.DamageMultiplier < 1)
    damage = Truncate(static_cast<float>(damage) * shield.DamageMultiplier);
  int32_t absorbed = Protect(damage, shield);
  if (!shield.Infinite) shield.Protection -= absorbed;
  return damage - absorbed;
}

int32_t RevivedHealth(int32_t maxHealth, std::optional<float> rescuerShare, float lowest, float highest) {
  float share = rescuerShare ? std::clamp(*rescuerShare, lowest, highest) : 0.5f;
  return RoundHalfEven(share * static_cast<float>(maxHealth));
}

}  // namespace Skelder::HealthRules
