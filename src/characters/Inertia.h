#pragma once

#include "engine/Fields.h"
#include "engine/Math.h"
#include "engine/Tick.h"

namespace Skelder {

// How far the ice moves a player in each tick, and since which tick.
struct InertiaSchedule {
  Vec2 Inertia;
  Skelder::Tick Tick;
  bool Enabled = false;
  static constexpr auto Fields =
      FieldList(Field("Inertia", &InertiaSchedule::Inertia), Field("Tick", &InertiaSchedule::Tick),
                Field("Enabled", &InertiaSchedule::Enabled));
};

// Returns the inertia after a player has moved by `moved` in the last tick. It grows faster than it shrinks,
// and is at most 0.12 units per tick.
Vec2 NextInertia(Vec2 moved, Vec2 inertia);

// Returns where the ice moves a player that was at `last` one tick ago: its own movement is reduced, and the
// inertia is added.
Vec2 Slide(Vec2 position, Vec2 last, Vec2 inertia, float multiplier);

}  // namespace Skelder
