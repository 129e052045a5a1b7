#include "engine/physics/Footprint.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace Skelder {

namespace {
float Cross(Vec2 a, Vec2 b) {
  return a.x * b.y - a.y * b.x;
}

void FindNormals(Footprint& shape) {
  for (int i = 0; i < shape.Count; i++) {
    Vec2 edge = shape.Corners[(i + 1) % shape.Count] - shape.Corners[i];
    shape.Normals[i] = Vec2{edge.y, -edge.x}.Normalized();
  }
}

// The point is furthest outside this edge, so the nearest point of the outline is on it.
struct Nearest {
  int Edge = 0;
  float Separation = -std::numeric_limits<float>::max();
};
Nearest NearestEdge(const Footprint& shape, Vec2 point) {
  Nearest nearest;
  for (int i = 0; i < shape.Count; i++) {
    float separation = Dot(shape.Normals[i], point - shape.Corners[i]);
    if (separation > nearest.Separation) nearest = {i, separation};
  }
  return nearest;
}

Vec2 OnSegment(Vec2 from, Vec2 to, Vec2 point) {
  Vec2 edge = to - from;
  float length = edge.SqrLength();
  return length > 0 ? from + edge * Clamp01(Dot(point - from, edge) / length) : from;
}

// Returns the nearest point of the corners' hull, without the radius. Returns `point` if it is inside.
Vec2 OnCore(const Footprint& shape, Vec2 point) {
  if (shape.Count == 1) return shape.Corners[0];
  auto [edge, separation] = NearestEdge(shape, point);
  if (shape.Count > 2 && separation <= 0) return point;
  return OnSegment(shape.Corners[edge], shape.Corners[(edge + 1) % shape.Count], point);
}
}  // namespace

Footprint Footprint::Circle(Vec2 center, float radius) {
  Footprint shape;
  shape.Corners[0] = center;
  shape.Radius = radius;
  return shape;
}

Footprint Footprint::Capsule(Vec2 from, Vec2 to, float radius) {
  if ((to - from).SqrLength() < 1e-8f) return Circle(from, radius);
  Footprint shape;
  shape.Corners[0] = from;
  shape.Corners[1] = to;
  shape.Count = 2;
  shape.Radius = radius;
  FindNormals(shape);
  return shape;
}

Footprint Footprint::Polygon(std::span<const Vec2> points, float radius) {
  std::vector<Vec2> sorted(points.begin(), points.end());
  if (sorted.empty()) return Circle({}, radius);
  std::sort(sorted.begin(), sorted.end(), [](Vec2 a, Vec2 b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });
  std::vector<Vec2> hull;
  auto addChain = [&hull](auto first, auto last) {
    size_t start = hull.size();
    for (; first != last; ++first) {
      while (hull.size() >= start + 2 &&
             Cross(hull.back() - hull[hull.size() - 2], *first - hull.back()) <= 1e-6f)
        hull.pop_back();
      hull.push_back(*first);
    }
    hull.pop_back();  // it is also the beginning of the next chain
  };
  addChain(sorted.begin(), sorted.end());
  addChain(sorted.rbegin(), sorted.rend());
  if (hull.size() < 3) return Capsule(sorted.front(), sorted.back(), radius);

  Footprint shape;
  shape.Count = static_cast<int>(std::min(hull.size(), MostCorners));
  std::copy_n(hull.begin(), shape.Count, shape.Corners.begin());
  shape.Radius = radius;
  FindNormals(shape);
  return shape;
}

bool Footprint::HasSameForm(const Footprint& other) const {
  return Count == other.Count && Radius == other.Radius &&
         std::equal(Corners.begin(), Corners.begin() + Count, other.Corners.begin());
}

Footprint Footprint::Placed(Vec2 at, float yaw, float scale) const {
  float angle = yaw * DegToRad, c = std::cos(angle), s = std::sin(angle);
  auto turn = [&](Vec2 v) { return Vec2{c * v.x + s * v.y, c * v.y - s * v.x}; };
  Footprint placed = *this;
  placed.Origin = at + turn(Origin * scale);
  for (int i = 0; i < Count; i++) placed.Corners[i] = turn(Corners[i] * scale);
  placed.Radius *= scale;
  FindNormals(placed);
  return placed;
}

std::vector<Vec2> Footprint::Outline(int roundness) const {
  std::vector<Vec2> outline;
  float step = 2 * Pi / static_cast<float>(roundness);
  float around = Radius / std::cos(step / 2);  // larger, because the arc must be inside the polygon
  for (int i = 0; i < Count; i++) {
    Vec2 corner = Corners[i] + Origin;
    if (Radius == 0) {
      outline.push_back(corner);
      continue;
    }
    Vec2 before = Count > 1 ? Normals[(i + Count - 1) % Count] : Vec2{1, 0};
    float start = std::atan2(before.y, before.x);
    float turn = Count > 1 ? std::remainder(std::atan2(Normals[i].y, Normals[i].x) - start, 2 * Pi) : 2 * Pi;
    if (Count == 2) turn = Pi;
    int points = std::max(1, static_cast<int>(std::lround(turn / step)));
    for (int k = 0; k < points; k++) {
      float angle = start + turn * (static_cast<float>(k) + 0.5f) / static_cast<float>(points);
      outline.push_back(corner + Vec2{std::cos(angle), std::sin(angle)} * around);
    }
  }
  return outline;
}

float Footprint::DistanceTo(Vec2 point) const {
  Vec2 local = point - Origin;
  if (Count > 2) {
    float separation = NearestEdge(*this, local).Separation;
    if (separation <= 0) return separation - Radius;
  }
  return Distance(local, OnCore(*this, local)) - Radius;
}

Vec2 Footprint::ClosestPoint(Vec2 point) const {
  Vec2 core = OnCore(*this, point - Origin) + Origin;
  Vec2 away = point - core;
  float distance = away.Length();
  return distance <= Radius ? point : core + away * (Radius / distance);
}

// Calls the function for each line that could separate two shapes: the edges, and the ends of a capsule.
template <class F>
static void ForEachSide(const Footprint& shape, F&& call) {
  for (int i = 0; shape.Count > 1 && i < shape.Count; i++) call(shape.Normals[i], shape.Corners[i]);
  if (shape.Count != 2) return;
  Vec2 along = (shape.Corners[1] - shape.Corners[0]).Normalized();
  call(-along, shape.Corners[0]);
  call(along, shape.Corners[1]);
}

Footprint::Contact Footprint::ContactWith(const Footprint& other) const {
  Vec2 offset = other.Origin - Origin;
  float widths = Radius + other.Radius;

  // Finds the side from which the other shape is furthest away. If there is none, the shapes overlap.
  float separation = -std::numeric_limits<float>::max();
  Vec2 normal;
  auto tryOut = [&](const Footprint& of, const Footprint& against, Vec2 between, float sign) {
    ForEachSide(of, [&](Vec2 side, Vec2 corner) {
      float nearest = std::numeric_limits<float>::max();
      for (int i = 0; i < against.Count; i++)
        nearest = std::min(nearest, Dot(side, against.Corners[i] + between - corner));
      if (nearest <= separation) return;
      separation = nearest;
      normal = side * sign;
    });
  };
  tryOut(other, *this, -offset, 1);
  tryOut(*this, other, offset, -1);
  if (separation <= 0 && (Count > 1 || other.Count > 1)) return {normal, separation - widths};

  // If they are apart, a corner of one of them is nearest to the other.
  float sqrNearest = std::numeric_limits<float>::max();
  Vec2 between;
  auto measure = [&](Vec2 away) {
    if (away.SqrLength() >= sqrNearest) return;
    sqrNearest = away.SqrLength();
    between = away;
  };
  for (int i = 0; i < Count; i++) measure(Corners[i] - offset - OnCore(other, Corners[i] - offset));
  for (int i = 0; i < other.Count; i++)
    measure(OnCore(*this, other.Corners[i] + offset) - other.Corners[i] - offset);
  float distance = std::sqrt(sqrNearest);
  return {distance > 0 ? between / distance : Vec2{1, 0}, distance - widths};
}

float Footprint::Cast(Vec2 from, Vec2 direction, float distance, float radius) const {
  if (DistanceTo(from) <= radius) return -1;
  float wide = Radius + radius;
  Vec2 start = from - Origin;
  float first = distance;
  bool hit = false;
  auto meet = [&](float at) {
    if (at < 0 || at >= first) return;
    first = at;
    hit = true;
  };
  for (int i = 0; Count > 1 && i < Count; i++) {
    float approach = Dot(direction, Normals[i]);
    if (approach >= 0) continue;
    float at = (wide - Dot(Normals[i], start - Corners[i])) / approach;
    Vec2 edge = Corners[(i + 1) % Count] - Corners[i];
    float along = Dot(start + direction * at - Corners[i], edge);
    float slack = 1e-5f * edge.SqrLength();  // avoids a gap where two edges meet
    if (along >= -slack && along <= edge.SqrLength() + slack) meet(at);
  }
  for (int i = 0; wide > 0 && i < Count; i++) {
    Vec2 toCorner = Corners[i] - start;
    float middle = Dot(toCorner, direction);
    float under = wide * wide - (toCorner - direction * middle).SqrLength();
    if (under >= 0) meet(middle - std::sqrt(under));
  }
  return hit ? first : -1;
}

}  // namespace Skelder
