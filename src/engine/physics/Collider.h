#pragma once

#include <string>
#include <vector>

#include "engine/Fields.h"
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

// A shape that others bump into or, as a trigger, are noticed by. It stands upright on the ground plane; its
// height counts only for what comes from the camera. An object may have several. It takes its layer, place
// and scale from its object, and moves with the nearest Body on the object or above it; without one it is
// scenery.
class Collider final : public Component {
public:
  Collider& SetCircle(float radius, Vec3 center = {});
  Collider& SetBox(Vec2 size, Vec3 center = {});
  // `length` goes along the object's forward axis and includes the round ends.
  Collider& SetCapsule(float radius, float length, Vec3 center = {});
  // The convex hull of up to 8 points.
  Collider& SetPolygon(std::vector<Vec2> points, Vec3 center = {});

  ColliderShape Shape() const { return _shape; }
  float Radius() const { return _radius; }
  void SetRadius(float radius);
  Vec2 Size() const { return _size; }
  float Length() const { return _length; }
  const std::vector<Vec2>& Points() const { return _points; }
  // From the object's position to the middle of its bottom.
  Vec3 Center() const { return _center; }
  float Height() const { return _height; }
  Collider& SetHeight(float height);

  // Others pass through a trigger; it tells who is in it (ITriggerObserver).
  bool IsTrigger() const { return _trigger; }
  Collider& SetTrigger(bool trigger);

  // Only those that are of one of these layers notice it or are stopped by it; empty for all that its layer
  // meets. For a trap that only players spring.
  Collider& SetMeetsOnly(std::vector<std::string> layers);

  // Where the object stood at the last SyncTransforms.
  const Footprint& GetFootprint() const;
  // An upright box around it
  Bounds GetBounds() const;
  // The point itself when it lies inside.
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
  std::vector<std::string> _meetsOnly;
  int _slot = -1;  // in the collision space

public:
  static constexpr auto Fields = FieldList(
      Field("Shape", &Collider::_shape), Field("Radius", &Collider::_radius), Field("Size", &Collider::_size),
      Field("Length", &Collider::_length), Field("Points", &Collider::_points),
      Field("Center", &Collider::_center), Field("Height", &Collider::_height),
      Field("Trigger", &Collider::_trigger), Field("MeetsOnly", &Collider::_meetsOnly));
};

enum class BodyKind {
  Dynamic,    // is pushed, slides along walls
  Kinematic,  // goes where it is put and pushes others
};
constexpr auto EnumTable(BodyKind) {
  return EnumNames<BodyKind>({{"Dynamic", BodyKind::Dynamic}, {"Kinematic", BodyKind::Kinematic}});
}

// Lets an object, with all its colliders, be moved and held up by others. It never turns by itself. All
// bodies weigh 1.
class Body final : public Component {
public:
  BodyKind Kind() const { return _kind; }
  void SetKind(BodyKind kind);  // a kinematic body has no velocity
  // The part of its velocity that it loses, by the second.
  float Damping() const { return _damping; }
  void SetDamping(float damping) { _damping = damping; }
  // On the ground plane; heights are ignored.
  Vec3 Velocity() const { return ToVector3(_velocity); }
  void SetVelocity(Vec3 velocity);
  void AddVelocity(Vec3 change) { SetVelocity(Velocity() + change); }
  // Acts during the next step only.
  void AddForce(Vec3 force) { _force += ToVector2(force); }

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

// For components beside a collider: told after each collision step, once for each collider that begins or
// ceases to overlap one of this object's, when either is a trigger. A collider that is destroyed or disabled
// raises no exit.
class ITriggerObserver {
public:
  virtual ~ITriggerObserver() = default;
  virtual void OnTriggerEnter(Collider& other) = 0;
  virtual void OnTriggerExit(Collider& other) = 0;
};
// The same each step for as long as the overlap lasts.
class ITriggerStayObserver {
public:
  virtual ~ITriggerStayObserver() = default;
  virtual void OnTriggerStay(Collider& other) = 0;
};
// The same for solid colliders that touch.
class IContactObserver {
public:
  virtual ~IContactObserver() = default;
  virtual void OnContactEnter(Collider& other) = 0;
  virtual void OnContactExit(Collider& other) = 0;
};

}  // namespace Skelder
