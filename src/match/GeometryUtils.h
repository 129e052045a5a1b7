#pragma once

#include <vector>

#include "engine/Math.h"
#include "engine/Random.h"

// Geometry of the ground plane. Angles are in degrees.
namespace Skelder::GeometryUtils {

Vec2 Turned(Vec2 direction, float angle);
// Returns `direction` turned to either side by a random angle of up to half of `angleSize`.
Vec2 RandomAngle(Random& random, float angleSize, Vec2 direction);

// Finds where two lines cross. Each starts at its point and is as long as its vector. Returns false and the
// zero vector if they are parallel or don't reach each other.
bool LineLineIntersection3D(Vec3 linePoint1, Vec3 lineVec1, Vec3 linePoint2, Vec3 lineVec2,
                            Vec3& intersection);
// The same for the segment from p1 to p2 and the segment from p3 to p4.
bool LineSegmentsIntersection2D(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4, Vec2& intersection);
bool IsCollinear(Vec2 p1, Vec2 p2, Vec2 p3);

// Rotates around the vertical axis through `fixedPoint`.
Vec3 RotatePointAroundPoint(Vec3 point, float angle, Vec3 fixedPoint);

Vec2 RandomPointInCircle(Random& random, Vec2 center, float radius);
// The half of the circle that lies towards positive y.
Vec2 RandomPointInSemiCircle(Random& random, Vec2 center, float radius);

// Returns a path without its first corner, and with extra points so that neighbours are at most 6 units
// apart. A corner closer than 6 units to the one before it is left out.
std::vector<Vec2> CreatePathWithCorners(const std::vector<Vec2>& corners);

}  // namespace Skelder::GeometryUtils
