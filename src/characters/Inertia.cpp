#include "characters/Inertia.h"

#include "characters/MovementRules.h"

namespace Skelder {

Vec2 NextInertia(Vec2 moved, Vec2 inertia) {
  float kept = moved.SqrLength() > inertia.SqrLength() ? 0.5f : 0.65f;
  return Limited(Lerp(moved, inertia, kept), 0.12f);
}

Vec2 Slide(Vec2 position, Vec2 last, Vec2 inertia, float multiplier) {
  return Lerp(position, last, multiplier * 0.4f) + inertia * multiplier;
}

}  // namespace Skelder
