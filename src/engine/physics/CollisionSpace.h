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
  float Distance = 0;  // travelled until then
};

// The colliders of a world. Queries go by the ground plane, whatever the heights, and find triggers too; what
// they return is good for the call that asked. They see objects where they stood at the last SyncTransforms,
// and new ones at once.
class CollisionSpace {
public:
  // Made on first use.
  static CollisionSpace& Of(World& world);
  explicit CollisionSpace(World& world);
  ~CollisionSpace();

  // Moves and separates solid bodies, then tells who has entered, stays in and has left whose triggers.
  void Step(float seconds);
  // Brings in what has moved. Step does it by itself.
  void SyncTransforms();

  std::vector<Collider*> Overlap(Vec3 center, float radius, LayerMask mask = AllLayers) const;
  // Into the caller's buffer, nearest first; when it is too small, the nearest. Returns how many.
  size_t Overlap(Vec3 center, float radius, LayerMask mask, std::span<Collider*> found) const;
  bool OverlapsAny(Vec3 center, float radius, LayerMask mask = AllLayers) const;

  // The first collider on the way. One that holds the start is not hit. `direction` needs no length.
  std::optional<CastHit> Ray(Vec3 from, Vec3 direction, float distance, LayerMask mask = AllLayers) const;
  // All of them, nearest first.
  std::vector<CastHit> RayAll(Vec3 from, Vec3 direction, float distance, LayerMask mask = AllLayers) const;
  // A circle moved along the ground.
  std::optional<CastHit> CircleCast(Vec3 from, float radius, Vec3 direction, float distance,
                                    LayerMask mask = AllLayers) const;
  // A sphere moved through space, as from the camera through a finger: colliders are as high as they say, and
  // one on the ground with no height is the ground.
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
