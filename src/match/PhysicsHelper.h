#pragma once

#include <span>
#include <vector>

#include "engine/Layers.h"
#include "engine/Math.h"

namespace Skelder {

class Collider;
class World;

// Places and colliders of the arena. Random points come from the simulation's random source.
namespace PhysicsHelper {

// The layers that `layer` meets.
LayerMask GetCollisionMaskFromLayer(const World& world, int layer);

// Anywhere on walkable ground, each spot as likely as any other. The origin, and an error, when there is
// none.
Vec3 GetRandomPointInPlane(World& world);
// On the navigation mesh within `radius` of a point and in sight of it, as far as the layers of `rayCastMask`
// may hide it; 0 for none. The point itself when ten tries find nothing.
Vec3 GetRandomPointInPlane(World& world, Vec3 point, float radius, LayerMask rayCastMask = 0);
// One that also keeps `objRadius` away from every collider of `negateMask`, if ten tries find one.
Vec3 GetRandomPointInPlane(World& world, Vec3 point, float radius, LayerMask negateMask, float objRadius,
                           LayerMask rayCastMask);
// The middle of a ring of that radius that can all be walked; the zero vector when ten tries find none.
Vec3 GetRandomPointWithRadiusInNavMesh(World& world, float radius);
// The nearest point of the mesh within 1 unit, or false and the zero vector.
bool IsPointInNavMesh(World& world, Vec3 point, Vec3& ret);

// The colliders within `maxDistance` on these layers but for the ignored, the nearest object first.
std::vector<Collider*> GetClosestColliders(World& world, Vec3 position, LayerMask layerMask,
                                           float maxDistance,
                                           std::span<Collider* const> ignoreColliders = {});

}  // namespace PhysicsHelper
}  // namespace Skelder
