#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/Layers.h"
#include "engine/Math.h"
#include "engine/physics/Collider.h"

namespace Skelder {

class World;

struct CastHit {
  Collider* Hit = nullptr;
  Vec3 Point;          // where it was touched
  float Distance = 0;  // the distance to this point
};

// All colliders of a world. Most functions ignore heights and also find triggers. Don't store the colliders
// that they return. Objects are found where they were at the last SyncTransforms, and new ones at once.
class CollisionSpace {
public:
  // Creates it on first use.
  static CollisionSpace& Of(World& world);
  explicit CollisionSpace(World& world);
  ~CollisionSpace();

  // Moves and separates solid bodies. Then informs the objects that have entered, stayed in or left triggers.
  void Step(float seconds);
  // Updates the places of objects that have moved. Step calls this itself.
  void SyncTransforms();

  std::vector<Collider*> Overlap(Vec3 center, float radius, LayerMask mask = AllLayers) const;
  // Writes colliders into `found`, the nearest first, until it is full. Returns how many it has written.
  size_t Overlap(Vec3 center, float radius, LayerMask mask, std::span<Collider*> found) const;
  bool OverlapsAny(Vec3 center, float radius, LayerMask mask = AllLayers) const;

  // Returns the first collider that the ray hits. Colliders that contain the start don't count. `direction`
  // can have any length.
  std::optional<CastHit> Ray(Vec3 from, Vec3 direction, float distance, LayerMask mask = AllLayers) const;
  // Returns all of them, the nearest first.
  std::vector<CastHit> RayAll(Vec3 from, Vec3 direction, float distance, LayerMask mask = AllLayers) const;
  // Moves a circle along the ground.
  std::optional<CastHit> CircleCast(Vec3 from, float radius, Vec3 direction, float distance,
                                    LayerMask mask = AllLayers) const;
  // Moves a sphere through space, for example from the camera in the direction of a finger. Colliders have
  // their real heights, and a collider without a height on the ground is the ground itself.
  std::optional<CastHit> SphereCast(Vec3 from, float radius, Vec3 direction, float distance,
                                    LayerMask mask = AllLayers) const;

private:
  friend class Collider;
  friend class Body;
  struct State;

  void Add(Collider& collider);
  void Remove(Collider& collider);
  void Refresh(Collider& collider);
  void Add(Body& body);
  void Remove(Body& body);

  std::unique_ptr<State> _state;
};

}  // namespace Skelder
