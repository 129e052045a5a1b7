#pragma once

namespace Skelder {

// The length of the bar above a player, as a factor of the usual length, and the number of its parts. A
// player who is stronger than the one who watches has a longer bar with more parts.
struct HealthBarShape {
  float Length;
  float Divisions;
};
// `level` is -1 for guards, who have none.
HealthBarShape ShapeHealthBar(int level, int maxHealth, int ownLevel);

// Returns the share of the bar that is filled. It decreases fast near full health, and is never below a
// tenth.
float FilledShare(float health, float maxHealth);

// Returns how much longer a shield makes the bar: the part of the shield that doesn't fit into the missing
// health.
float ShieldExcess(float shield, float health, float barWidth, float widthPerHealth);

}  // namespace Skelder
