#include "match/PhysicsHelper.h"

#include <algorithm>

#include "engine/World.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/CollisionSpace.h"
#include "match/GeometryUtils.h"

namespace Skelder::PhysicsHelper {

namespace {
constexpr int MostTries = 10;

// The walkable triangles of the navigation mesh, and for each the summed area up to it.
struct WalkableAreas {
  int Version = -1;
  std::vector<std::pair<size_t, float>> Triangles;

  static const WalkableAreas& Of(World& world) {
    const Navigation& navigation = Navigation::Of(world);
    WalkableAreas* areas = world.FindService<WalkableAreas>();
    if (!areas) areas = &world.AddService<WalkableAreas>();
    if (areas->Version != navigation.Version()) areas->Read(navigation);
    return *areas;
  }

private:
  void Read(const Navigation& navigation) {
    constexpr int walkable = 0;
    Version = navigation.Version();
    Triangles.clear();
    double sum = 0;
    if (const NavMesh* mesh = navigation.Mesh()) {
      const NavTriangulation& all = mesh->Triangulation();
      for (size_t i = 0; i < all.Areas.size(); i++) {
        if (all.Areas[i] != walkable) continue;
        Vec3 a = all.Corner(i, 0), b = all.Corner(i, 1), c = all.Corner(i, 2);
        sum += std::abs(a.x * b.z + b.x * c.z + c.x * a.z - b.x * a.z - c.x * b.z - a.x * c.z) / 2;
        Triangles.push_back({i, static_cast<float>(sum)});
      }
    }
    if (Triangles.empty())
      LogError("The navigation mesh has no walkable ground: random points are the origin");
  }
};
}  // namespace

LayerMask GetCollisionMaskFromLayer(const World& world, int layer) {
  return world.Layers.CollisionMask(layer);
}

Vec3 GetRandomPointInPlane(World& world) {
  const auto& triangles = WalkableAreas::Of(world).Triangles;
  if (triangles.empty()) return {};
  Random& random = world.Simulation;
  float at = random.Range(0.f, triangles.back().second);
  auto chosen = std::upper_bound(triangles.begin(), triangles.end(), at,
                                 [](float area, const auto& triangle) { return area < triangle.second; });
  if (chosen == triangles.end()) --chosen;
  const NavTriangulation& all = Navigation::Of(world).Mesh()->Triangulation();
  Vec3 corner = all.Corner(chosen->first, 0);
  Vec3 side1 = all.Corner(chosen->first, 1) - corner, side2 = all.Corner(chosen->first, 2) - corner;
  float u = random.Value(), v = random.Value();
  // A point in the other half of the parallelogram is mirrored into the triangle.
  return u + v <= 1 ? corner + side1 * u + side2 * v : corner + side1 * (1 - u) + side2 * (1 - v);
}

Vec3 GetRandomPointInPlane(World& world, Vec3 point, float radius, LayerMask rayCastMask) {
  constexpr float growth = 1.1161232f;
  float sampleDistance = radius / 3;
  for (int i = 0; i < MostTries; i++, sampleDistance *= growth) {
    Vec2 near = GeometryUtils::RandomPointInCircle(world.Simulation, ToVector2(point), radius);
    auto found = Navigation::Of(world).NearestPoint(ToVector3(near), sampleDistance);
    if (!found) continue;
    Vec3 way = *found - point;
    if (rayCastMask && CollisionSpace::Of(world).Ray(point, way, way.Length(), rayCastMask)) continue;
    return *found;
  }
  return point;
}

Vec3 GetRandomPointInPlane(World& world, Vec3 point, float radius, LayerMask negateMask, float objRadius,
                           LayerMask rayCastMask) {
  Vec3 found = point;
  for (int i = 0; i < MostTries; i++) {
    found = GetRandomPointInPlane(world, point, radius, rayCastMask);
    if (!CollisionSpace::Of(world).OverlapsAny(found, objRadius, negateMask)) break;
  }
  return found;
}

Vec3 GetRandomPointWithRadiusInNavMesh(World& world, float radius) {
  constexpr int ringPoints = 10;
  constexpr float tolerance = 0.2f;
  for (int i = 0; i < MostTries; i++) {
    Vec3 center = GetRandomPointInPlane(world);
    bool isWalkable = true;
    for (int k = 0; k < ringPoints && isWalkable; k++) {
      float angle = static_cast<float>(k) * (2 * Pi / ringPoints);
      Vec3 onRing = center + Vec3{std::cos(angle), 0, std::sin(angle)} * radius;
      isWalkable = Navigation::Of(world).NearestPoint(onRing, tolerance).has_value();
    }
    if (isWalkable) return center;
  }
  return {};
}

bool IsPointInNavMesh(World& world, Vec3 point, Vec3& ret) {
  constexpr float within = 1;
  auto found = Navigation::Of(world).NearestPoint(point, within);
  ret = found.value_or(Vec3{});
  return found.has_value();
}

std::vector<Collider*> GetClosestColliders(World& world, Vec3 position, LayerMask layerMask,
                                           float maxDistance, std::span<Collider* const> ignoreColliders) {
  auto found = CollisionSpace::Of(world).Overlap(position, maxDistance, layerMask);
  std::erase_if(found, [&](Collider* collider) {
    return std::find(ignoreColliders.begin(), ignoreColliders.end(), collider) != ignoreColliders.end();
  });
  std::vector<std::pair<float, Collider*>> sorted;
  for (Collider* collider : found)
    sorted.push_back({(collider->GetObject().Position() - position).SqrLength(), collider});
  std::stable_sort(sorted.begin(), sorted.end(),
                   [](const auto& a, const auto& b) { return a.first < b.first; });
  for (size_t i = 0; i < found.size(); i++) found[i] = sorted[i].second;
  return found;
}

}  // namespace Skelder::PhysicsHelper
