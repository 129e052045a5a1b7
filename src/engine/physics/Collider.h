#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Fields.h"
#include "engine/Names.h"
#include "engine/SceneObject.h"

namespace Skelder {

struct Footprint;

enum class ColliderShape { Circle, Box, Capsule, Polygon };
constexpr auto EnumTable(ColliderShape) {
  return EnumNames<ColliderShape>({{"Circle", ColliderShape::Circle},
                                   {"Box", ColliderShape::Box},
                                   {"Capsule", ColliderShape::Capsule},
                                   {"Polygon", ColliderShape::Polygon}});
}

// A shape that stops others or, as a trigger, notices them. It stands upright on the ground, and its height
// only matters for what comes from the camera. An object can have several. A collider uses the layer, place
// and scale of its object. It moves with the nearest Body on the object or above it; without a body, it never
// moves.
class Collider final : public Component {
public:
  Collider& SetCircle(float radius, Vec3 center = {});
  Collider& SetBox(Vec2 size, Vec3 center = {});

  ColliderShape Shape() const { return _shape; }
  float Radius() const { return _radius; }
  void SetRadius(float radius);
  Vec2 Size() const { return _size; }
  float Length() const { return _length; }
  const std::vector<Vec2>& Points() const { return _points; }
  // The middle of its bottom, relative to the object's position.
  Vec3 Center() const { return _center; }
  float Height() const { return _height; }
  Collider& SetHeight(float height);

  // Others can move through a trigger. Its object learns of them through ITriggerObserver.
  bool IsTrigger() const { return _trigger; }
  Collider& SetTrigger(bool trigger);

  // Only colliders on these layers notice it or are stopped by it. Without any, all layers count that its own
  // layer collides with. An example is a trap that only players can step into.
  Collider& SetMeetsOnly(std::vector<LayerName> layers);

  // Where the object was at the last SyncTransforms.
  const Footprint& GetFootprint() const;
  // A box around it, parallel to the axes.
  Bounds GetBounds() const;
  // Returns `point` if it is inside.
  Vec3 ClosestPoint(Vec3 point) const;
  bool Contains(Vec3 point) const;

protected:
  void OnEnable() override;
  void OnDisable() override;

private:
  friend class CollisionSpace;
  void Changed();

  ColliderShape _shape = ColliderShape::Circle;
  float _radius = 0.5f;
  Vec2 _size{1, 1};
  float _length = 1;
  std::vector<Vec2> _points;
  Vec3 _center;
  float _height = 2;
  bool _trigger = false;
  std::vector<LayerName> _meetsOnly;
  int _slot = -1;  // its index in the collision space

public:
  static constexpr auto Fields = FieldList(
      Field("Shape", &Collider::_shape), Field("Radius", &Collider::_radius), Field("Size", &Collider::_size),
      Field("Length", &Collider::_length), Field("Points", &Collider::_points),
      Field("Center", &Collider::_center), Field("Height", &Collider::_height),
      Field("Trigger", &Collider::_trigger), Field("MeetsOnly", &Collider::_meetsOnly));
};

enum class BodyKind {
  Dynamic,    // is pushed, and slides along walls
  Kinematic,  // stays where it is put, and pushes others
};
constexpr auto EnumTable(BodyKind) {
  return EnumNames<BodyKind>({{"Dynamic", BodyKind::Dynamic}, {"Kinematic", BodyKind::Kinematic}});
}

// Lets others push and stop an object with all its colliders. It never rotates by itself. All bodies have the
// mass 1.
class Body final : public Component {
public:
  BodyKind Kind() const { return _kind; }
  void SetKind(BodyKind kind);  // kinematic bodies have no velocity
  // The share of the velocity that it loses in each second.
  float Damping() const { return _damping; }
  void SetDamping(float damping) { _damping = damping; }
  // On the ground plane. Heights are ignored.
  Vec3 Velocity() const { return ToVector3(_velocity); }
  void SetVelocity(Vec3 velocity);
  void AddVelocity(Vec3 change) { SetVelocity(Velocity() + change); }
  // Only affects the next step.
  void AddForce(Vec3 force) { _force += ToVector2(force); }
  // Two bodies that touch push each other equally. If this function returns true for the other body, only
  // this one is pushed.
  std::function<bool(const Body& other)> YieldsTo;

protected:
  void OnEnable() override;
  void OnDisable() override;

private:
  friend class CollisionSpace;

  BodyKind _kind = BodyKind::Dynamic;
  float _damping = 0;
  Vec2 _velocity, _force;
  int _slot = -1;

public:
  static constexpr auto Fields = FieldList(Field("Kind", &Body::_kind), Field("Damping", &Body::_damping));
};

// For components beside a collider. Called after a collision step for each collider that starts or stops
// overlapping one of this object's colliders, if one of the two is a trigger. Isn't called for the end if a
// collider was destroyed or disabled.
class ITriggerObserver {
public:
  virtual ~ITriggerObserver() = default;
  virtual void OnTriggerEnter(Collider& other) = 0;
  virtual void OnTriggerExit(Collider& other) = 0;
};
// Called after each step for as long as they overlap.
class ITriggerStayObserver {
public:
  virtual ~ITriggerStayObserver() = default;
  virtual void OnTriggerStay(Collider& other) = 0;
};
// The same for solid colliders that touch each other.
class IContactObserver {
public:
  virtual ~IContactObserver() = default;
  virtual void OnContactEnter(Collider& other) = 0;
  virtual void OnContactExit(Collider& other) = 0;
};

}  // namespace Skelder
