#pragma once

#include "engine/Math.h"
#include "engine/Tick.h"

namespace Skelder {

// The straight path of a shot or a rolling bomb. Server and clients calculate its position themselves, so
// positions needn't be sent.
struct Flight {
  Skelder::Tick SpawnTick;  // when it starts to move; before that, it hurts nobody
  float Speed = 1;          // units per tick, on average
  float MaxDistance = 0;
  Vec2 Dir, Origin;
  // It starts with this many times its average speed and slows down evenly.
  float FirstSpeed = 1.8f;

  bool HasBegun(Skelder::Tick now) const { return now > SpawnTick; }
  bool HasEnded(Skelder::Tick now) const;
  float Distance(Skelder::Tick now) const;
  Vec2 PositionAt(Skelder::Tick now) const { return Origin + Dir * Distance(now); }
};

}  // namespace Skelder
