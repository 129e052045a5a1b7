#pragma once

namespace Skelder {

// How long the bar over a player is, as a factor of the usual length, and into how many parts it is divided.
// Who is stronger than the watcher has a longer bar with more of them.
struct HealthBarShape {
  float Length;
  float Divisions;
};
// `level` is -1 for whoever has none: guards.
HealthBarShape ShapeHealthBar(int level, int maxHealth, int ownLevel);

// The share of the bar that is filled. It drops fast near full health and never below a tenth.
float FilledShare(float health, float maxHealth);

// By how much a shield makes the bar longer: by what doesn't fit into the health that is missing.
float ShieldExcess(float shield, float health, float barWidth, float widthPerHealth);

}  // namespace Skelder
