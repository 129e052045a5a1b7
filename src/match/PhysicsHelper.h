#pragma once

#include <span>
#include <vector>

#include "engine/Layers.h"
#include "engine/Math.h"

namespace Skelder {

class Collider;
class World;

// Finds places and colliders in the arena. Random points come from the match's random source.
namespace PhysicsHelper {

// Returns the layers with which `layer` collides.
LayerMask GetCollisionMaskFromLayer(const World& world, int layer);

// Returns a random point of the walkable ground, evenly distributed. If there is no walkable ground, logs an
// error and returns the origin.
Vec3 GetRandomPointInPlane(World& world);
// Returns a random point of the navigation mesh within `radius` of `point`. No collider of `rayCastMask` lies
// between the two. Returns `point` itself if ten tries fail.
Vec3 GetRandomPointInPlane(World& world, Vec3 point, float radius, LayerMask rayCastMask = 0);
// The same, but also at least `objRadius` away from every collider of `negateMask`, if ten tries find such a
// point.
Vec3 GetRandomPointInPlane(World& world, Vec3 point, float radius, LayerMask negateMask, float objRadius,
                           LayerMask rayCastMask);
// Returns the centre of a circle with this radius whose edge can be walked all around. Returns the zero
// vector if ten tries fail.
Vec3 GetRandomPointWithRadiusInNavMesh(World& world, float radius);
// Finds the nearest point of the mesh within 1 unit. Returns false and the zero vector if there is none.
bool IsPointInNavMesh(World& world, Vec3 point, Vec3& ret);

// Returns the colliders on these layers within `maxDistance`, sorted by the distance of their objects.
std::vector<Collider*> GetClosestColliders(World& world, Vec3 position, LayerMask layerMask,
                                           float maxDistance,
                                           std::span<Collider* const> ignoreColliders = {});

}  // namespace PhysicsHelper
}  // namespace Skelder
