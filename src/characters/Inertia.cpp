#include "characters/Inertia.h"

namespace Skelder {

Vec2 NextInertia(Vec2 moved, Vec2 inertia) {
  constexpr float Highest = 0.12f;
  float kept = moved.SqrLength() > inertia.SqrLength() ? 0.5f : 0.65f;
  Vec2 next = Lerp(moved, inertia, kept);
  float length = next.Length();
  return length > Highest ? next * (Highest / length) : next;
}

Vec2 Slide(Vec2 position, Vec2 last, Vec2 inertia, float multiplier) {
  return Lerp(position, last, multiplier * 0.4f) + inertia * multiplier;
}

}  // namespace Skelder
