#pragma once

#include "engine/Tick.h"

// A match on the device plays only what happens around its player: whoever is far away sleeps, and sometimes
// one of the sleepers dies, so that the match empties as a whole one would.
namespace Skelder {

// How many bots, or guards, are to be left at a tick of the match.
int32_t BotsLeftAt(Tick now);
int32_t GuardsLeftAt(Tick now);

// One kind of those who sleep and wake.
struct LocalPopulation {
  size_t MostAwake, MostAwakeAfterDeath;  // while the player lives, and afterwards
  int32_t (*LeftAt)(Tick now);            // null for things, which don't die
  Tick AnywhereFrom;                      // until then they wake only inside the circle
};
inline constexpr LocalPopulation LocalBots{5, 50, BotsLeftAt, Tick(12060)};
inline constexpr LocalPopulation LocalGuards{3, 25, GuardsLeftAt, Tick(12000)};
inline constexpr LocalPopulation LocalDroppables{10, 200, nullptr, Tick(0)};

}  // namespace Skelder
