#pragma once

#include <cstdint>
#include <optional>

namespace Skelder {

// The points that a shield has left.
struct ShieldPoints {
  int32_t Protection = 0;  // how much damage the shield can still take
  // An infinite shield never loses points. It stops hits with less damage than `Protection`.
  bool Infinite = false;
  // If between 0 and 1, multiplies the damage, also when the points are used up.
  float DamageMultiplier = 1;
};

namespace HealthRules {

// Changes the damage by the difference in levels between attacker and target. Each further level counts less
// than the one before; the factor approaches 1.5. If the attacker has the lower level, the damage is divided
// by it. If either has no level, the damage stays.
int32_t ScaleByLevel(int32_t damage, int32_t attackerLevel, std::optional<int32_t> ownLevel);

// Takes points from the shield and returns the damage that gets through.
int32_t PassShield(int32_t damage, ShieldPoints& shield);
// Returns how much damage the shield would take, without its multiplier.
int32_t Protect(int32_t damage, const ShieldPoints& shield);

// Returns the health of a revived player: the same share of its maximum as the rescuer has, within two
// limits. Without a rescuer, half of the maximum.
int32_t RevivedHealth(int32_t maxHealth, std::optional<float> rescuerShare, float lowest, float highest);

}  // namespace HealthRules
}  // namespace Skelder
