#include "match/GeometryUtils.h"

#include "engine/Numbers.h"

namespace Skelder::GeometryUtils {

namespace {
constexpr float Epsilon = 0.00001f;

Vec2 RandomPointInSector(Random& random, Vec2 center, float radius, float widestAngle) {
  float angle = random.Range(0.f, widestAngle);
  float distance = radius * std::sqrt(random.Value());
  return center + Vec2{std::cos(angle), std::sin(angle)} * distance;
}
}  // namespace

Vec2 Turned(Vec2 direction, float angle) {
  float c = std::cos(angle * DegToRad), s = std::sin(angle * DegToRad);
  return {c * direction.x - s * direction.y, s * direction.x + c * direction.y};
}

Vec2 RandomAngle(Random& random, float angleSize, Vec2 direction) {
  return Turned(direction, random.Range(-angleSize, angleSize) / 2);
}

bool LineLineIntersection3D(Vec3 linePoint1, Vec3 lineVec1, Vec3 linePoint2, Vec3 lineVec2,
                            Vec3& intersection) {
  intersection = {};
  Vec3 between = linePoint2 - linePoint1;
  Vec3 cross = Cross(lineVec1, lineVec2);
  if (std::abs(Dot(between, cross)) > Epsilon || cross == Vec3{}) return false;
  float along1 = Dot(Cross(between, lineVec2), cross) / cross.SqrLength();
  float along2 = Dot(Cross(between, lineVec1), cross) / cross.SqrLength();
  auto within = [](float along) { return along >= -Epsilon && along <= 1 + Epsilon; };
  if (!within(along1) || !within(along2)) return false;
  intersection = linePoint1 + lineVec1 * along1;
  return true;
}

bool LineSegmentsIntersection2D(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4, Vec2& intersection) {
  Vec3 point;
  bool meet =
      LineLineIntersection3D(ToVector3(p1), ToVector3(p2 - p1), ToVector3(p3), ToVector3(p4 - p3), point);
  intersection = ToVector2(point);
  return meet;
}

bool IsCollinear(Vec2 p1, Vec2 p2, Vec2 p3) {
  Vec2 a = p2 - p1, b = p3 - p1;
  return std::abs(a.y * b.x - a.x * b.y) < Epsilon;
}

Vec3 RotatePointAroundPoint(Vec3 point, float angle, Vec3 fixedPoint) {
  return Quat::Yaw(angle) * (point - fixedPoint) + fixedPoint;
}

Vec2 RandomPointInCircle(Random& random, Vec2 center, float radius) {
  return RandomPointInSector(random, center, radius, 2 * Pi);
}
Vec2 RandomPointInSemiCircle(Random& random, Vec2 center, float radius) {
  return RandomPointInSector(random, center, radius, Pi);
}

std::vector<Vec2> CreatePathWithCorners(const std::vector<Vec2>& corners) {
  constexpr float spacing = 6;
  std::vector<Vec2> path;
  for (size_t i = 1; i < corners.size(); i++) {
    Vec2 from = corners[i - 1], way = corners[i] - from;
    if (way.Length() < spacing) continue;
    int32_t between = RoundDown(way.Length() / spacing);
    for (int32_t j = 1; j <= between; j++)
      path.push_back(from + way * (static_cast<float>(j) / static_cast<float>(between + 1)));
    path.push_back(corners[i]);
  }
  return path;
}

}  // namespace Skelder::GeometryUtils
