#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/Math.h"

namespace Skelder {

// The ground that a collider covers: the corners of a convex outline, counter-clockwise, widened all round
// by a radius. One corner makes a circle, two a capsule, more a polygon. Corners are relative to Origin, so
// that moving it costs nothing.
struct Footprint {
  static constexpr size_t MostCorners = 8;

  Vec2 Origin;
  std::array<Vec2, MostCorners> Corners;
  std::array<Vec2, MostCorners> Normals;  // outward, of the edge from this corner to the next
  int Count = 1;
  float Radius = 0;

  static Footprint Circle(Vec2 center, float radius);
  // From `from` to `to`, with round ends beyond them.
  static Footprint Capsule(Vec2 from, Vec2 to, float radius);
  // The convex hull of up to 8 points.
  static Footprint Polygon(std::span<const Vec2> points, float radius = 0);

  bool HasSameForm(const Footprint& other) const;

  // As it lies after its owner was scaled, turned by a yaw in degrees and moved, in this order.
  Footprint Placed(Vec2 at, float yaw, float scale) const;
  // A polygon around it, round corners with so many points a full turn.
  std::vector<Vec2> Outline(int roundness = 12) const;

  // Half the size of the box around it, and that box's middle.
  Vec2 HalfSize() const;
  Vec2 Middle() const;

  // From the outline to a point; negative inside.
  float DistanceTo(Vec2 point) const;
  // The point itself when it lies inside.
  Vec2 ClosestPoint(Vec2 point) const;
  struct Contact {
    Vec2 Normal;  // the shortest way out, from the other one
    float Gap;    // negative when they overlap
  };
  Contact ContactWith(const Footprint& other) const;
  bool Overlaps(const Footprint& other) const { return ContactWith(other).Gap <= 0; }
  // How far a circle travels along the unit vector `direction` until it touches. Negative when it doesn't
  // within `distance`, or when it touches from the start.
  float Cast(Vec2 from, Vec2 direction, float distance, float radius) const;
};

}  // namespace Skelder
