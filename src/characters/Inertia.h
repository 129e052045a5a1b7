#pragma once

#include "engine/Fields.h"
#include "engine/Math.h"
#include "engine/Tick.h"

namespace Skelder {

// From which tick on the ice carries a player, and how far a tick.
struct InertiaSchedule {
  Vec2 Inertia;
  Skelder::Tick Tick;
  bool Enabled = false;
  static constexpr auto Fields =
      FieldList(Field("Inertia", &InertiaSchedule::Inertia), Field("Tick", &InertiaSchedule::Tick),
                Field("Enabled", &InertiaSchedule::Enabled));
};

// The inertia that follows from a player's movement in the last tick: builds up faster than it decays, and
// never passes 0.12 units a tick.
Vec2 NextInertia(Vec2 moved, Vec2 inertia);

// Where the ice takes a player that stood at `last` a tick ago: its own movement is damped, the inertia
// added.
Vec2 Slide(Vec2 position, Vec2 last, Vec2 inertia, float multiplier);

}  // namespace Skelder
