#pragma once

#include "engine/Tick.h"

// A match on the device plays only what happens around its player. Bots and guards far away sleep, and some
// of the sleeping ones die from time to time, so that the match empties as fast as a real one.
namespace Skelder {

// How many bots, or guards, should still live at this tick of the match.
int32_t BotsLeftAt(Tick now);
int32_t GuardsLeftAt(Tick now);

// One kind of objects that sleep and wake.
struct LocalPopulation {
  size_t MostAwake, MostAwakeAfterDeath;  // how many may be awake while the player lives, and after its death
  int32_t (*LeftAt)(Tick now);            // null for items, which don't die
  Tick AnywhereFrom;                      // before this tick they wake only inside the safe circle
};
inline constexpr LocalPopulation LocalBots{5, 50, BotsLeftAt, Tick(12060)};
inline constexpr LocalPopulation LocalGuards{3, 25, GuardsLeftAt, Tick(12000)};
inline constexpr LocalPopulation LocalDroppables{10, 200, nullptr, Tick(0)};

}  // namespace Skelder
