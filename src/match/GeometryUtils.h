#pragma once

#include <vector>

#include "engine/Math.h"
#include "engine/Random.h"

// Geometry of the ground plane. Angles are in degrees.
namespace Skelder::GeometryUtils {

Vec2 Turned(Vec2 direction, float angle);
// `direction` turned by at most half of `angleSize` to either side.
Vec2 RandomAngle(Random& random, float angleSize, Vec2 direction);

// Where the lines from linePoint1 along lineVec1 and from linePoint2 along lineVec2 meet, both no longer than
// their vectors. False and the zero vector for lines that miss each other, lie apart or run alike.
bool LineLineIntersection3D(Vec3 linePoint1, Vec3 lineVec1, Vec3 linePoint2, Vec3 lineVec2,
                            Vec3& intersection);
// The same for the segments p1 p2 and p3 p4.
bool LineSegmentsIntersection2D(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4, Vec2& intersection);
bool IsCollinear(Vec2 p1, Vec2 p2, Vec2 p3);

// About the vertical axis through `fixedPoint`.
Vec3 RotatePointAroundPoint(Vec3 point, float angle, Vec3 fixedPoint);

Vec2 RandomPointInCircle(Random& random, Vec2 center, float radius);
// In the half towards positive y.
Vec2 RandomPointInSemiCircle(Random& random, Vec2 center, float radius);

// The corners of a path after the first, with points between them at most 6 apart. Corners that lie closer
// than 6 to the one before are left out.
std::vector<Vec2> CreatePathWithCorners(const std::vector<Vec2>& corners);

}  // namespace Skelder::GeometryUtils
