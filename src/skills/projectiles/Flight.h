#pragma once

#include "engine/Math.h"
#include "engine/Tick.h"

namespace Skelder {

// The straight way of a shot or a rolling bomb. Each side works out for itself where it is, so no position
// travels.
struct Flight {
  Skelder::Tick SpawnTick;  // when it sets out; until then it waits at its origin and hurts nobody
  float Speed = 1;          // units a tick, on average
  float MaxDistance = 0;
  Vec2 Dir, Origin;
  // It starts this many times as fast as its average, and slows down evenly.
  float FirstSpeed = 1.8f;

  bool HasBegun(Skelder::Tick now) const { return now > SpawnTick; }
  bool HasEnded(Skelder::Tick now) const;
  float Distance(Skelder::Tick now) const;
  Vec2 PositionAt(Skelder::Tick now) const { return Origin + Dir * Distance(now); }
};

}  // namespace Skelder
