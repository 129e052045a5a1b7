#pragma once

#include <cstdint>
#include <optional>

namespace Skelder {

// The points that a shield has left, and how it uses them up.
struct ShieldPoints {
  int32_t Protection = 0;  // points still to absorb
  // Never wears down; stops only blows that are stronger than it.
  bool Infinite = false;
  // Scales the damage when between 0 and 1, also once the points are used up.
  float DamageMultiplier = 1;
};

namespace HealthRules {

// Each level between attacker and target counts less than the one before; the factor tends to 1.5 and is a
// divisor for the weaker attacker. Without a level on either side the damage stays.
int32_t ScaleByLevel(int32_t damage, int32_t attackerLevel, std::optional<int32_t> ownLevel);

// Wears the shield down and returns the damage that it lets through.
int32_t PassShield(int32_t damage, ShieldPoints& shield);
// The points that a blow would lose to a shield, multiplier aside.
int32_t Protect(int32_t damage, const ShieldPoints& shield);

// The health of a revived player: the rescuer's share of its own health, between two limits, or half of the
// maximum without a rescuer.
int32_t RevivedHealth(int32_t maxHealth, std::optional<float> rescuerShare, float lowest, float highest);

}  // namespace HealthRules
}  // namespace Skelder
