#include <gmock/gmock.h>
#include <limits>
#include <vector>

#include "engine/Random.h"
#include "engine/physics/Footprint.h"

namespace Skelder {
namespace {

Vec2 RandomPoint(Random& random, float reach) {
  return {random.Range(-reach, reach), random.Range(-reach, reach)};
}

// Returns a circle, a capsule, a polygon or a rounded polygon at a random place near the origin.
Footprint RandomShape(Random& random) {
  Footprint shape;
  switch (random.Range(0, 4)) {
    case 0:
      shape = Footprint::Circle(RandomPoint(random, 1), random.Range(0.2f, 2.f));
      break;
    case 1:
      shape = Footprint::Capsule(RandomPoint(random, 3), RandomPoint(random, 3), 0.5f);
      break;
    default: {
      std::vector<Vec2> points;
      for (int i = random.Range(3, 9); i > 0; i--) points.push_back(RandomPoint(random, 3));
      shape = Footprint::Polygon(points, random.Range(0, 2) ? 0.4f : 0.f);
    }
  }
  shape.Origin = RandomPoint(random, 2);
  return shape;
}

TEST(FootprintTest, CastStopsWhereItFirstTouches) {
  Random random(7);
  int hits = 0;
  for (int i = 0; i < 3000; i++) {
    Footprint shape = RandomShape(random);
    Vec2 from = RandomPoint(random, 12);
    Vec2 direction = RandomPoint(random, 1).Normalized();
    float radius = random.Range(0, 2) ? random.Range(0.1f, 1.f) : 0;
    constexpr float distance = 15;
    float at = shape.Cast(from, direction, distance, radius);
    SCOPED_TRACE(i);
    if (shape.DistanceTo(from) <= radius) {
      EXPECT_LT(at, 0);
      continue;
    }
    hits += at >= 0;
    if (at >= 0) {
      EXPECT_NEAR(shape.DistanceTo(from + direction * at), radius, 0.01f);
    }
    float free = at >= 0 ? at : distance;
    for (float t = 0; t < free - 0.02f; t += 0.05f)
      ASSERT_GT(shape.DistanceTo(from + direction * t), radius - 0.01f) << "passed through at " << t;
  }
  EXPECT_GT(hits, 200);
}

TEST(FootprintTest, ClosestPointAndOverlapAgreeWithDistance) {
  Random random(8);
  for (int i = 0; i < 3000; i++) {
    SCOPED_TRACE(i);
    Footprint a = RandomShape(random), b = RandomShape(random);
    b.Origin += RandomPoint(random, 6);
    Vec2 point = RandomPoint(random, 8);
    Vec2 closest = a.ClosestPoint(point);
    EXPECT_NEAR(Distance(point, closest), std::max(0.f, a.DistanceTo(point)), 0.001f);
    EXPECT_LE(a.DistanceTo(closest), 0.001f);

    // The outline fits the shape closely, also after it was moved.
    Footprint placed = a.Placed(point, 70, 1.5f);
    for (Vec2 corner : placed.Outline()) {
      EXPECT_GE(placed.DistanceTo(corner), -0.001f);
      EXPECT_LE(placed.DistanceTo(corner), 0.05f * placed.Radius + 0.001f);
    }

    // Going back and forth between two convex shapes finds their distance, slowly if they just touch.
    Vec2 onA = a.Origin + a.Corners[0], onB;
    float apart = std::numeric_limits<float>::infinity(), before;
    do {
      before = apart;
      for (int step = 0; step < 200; step++) {
        onB = b.ClosestPoint(onA);
        onA = a.ClosestPoint(onB);
      }
      apart = Distance(onA, onB);
    } while (apart < before - 0.0001f);
    if (apart > 0.05f) {
      EXPECT_FALSE(a.Overlaps(b)) << "they are " << apart << " apart";
    }
    if (apart == 0) {
      EXPECT_TRUE(a.Overlaps(b) && b.Overlaps(a));
    }
  }
}

}  // namespace
}  // namespace Skelder
