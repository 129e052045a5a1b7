/*
 * Keeps the collision space up to date with colliders and bodies: enabling adds them, disabling
 * removes them, and a collider's setters refresh it in between.
 */
#include "engine/physics/Collider.h"

#include "engine/physics/CollisionSpace.h"

namespace Skelder {

Collider& Collider::SetCircle(float radius, Vec3 center) {
  _shape = ColliderShape::Circle;
  _radius = radius;
  _center = center;
  Changed();
  return *this;
}

Collider& Collider::SetBox(Vec2 size, Vec3 center) {
  _shape = ColliderShape::Box;
  _size = size;
  _center = center;
  Changed();
  return *this;
}

void Collider::SetRadius(float radius) {
  _radius = radius;
  Changed();
}

Collider& Collider::SetHeight(float height) {
  _height = height;
  Changed();
  return *this;
}

Collider& Collider::SetTrigger(bool trigger) {
  _trigger = trigger;
  Changed();
  return *this;
}

Collider& Collider::SetMeetsOnly(std::vector<LayerName> layers) {
  _meetsOnly = std::move(layers);
  Changed();
  return *this;
}

void Collider::Changed() {
  // A negative slot means that the space doesn't hold this collider, so setters can be called
  // before it is enabled.
  if (_slot >= 0) CollisionSpace::Of(GetWorld()).Refresh(*this);
}
void Collider::OnEnable() {
  CollisionSpace::Of(GetWorld()).Add(*this);
}
void Collider::OnDisable() {
  CollisionSpace::Of(GetWorld()).Remove(*this);
}

void Body::SetKind(BodyKind kind) {
  _kind = kind;
  if (kind == BodyKind::Kinematic) _velocity = {};
}
void Body::SetVelocity(Vec3 velocity) {
  // Ignored for a kinematic body, so when making a body dynamic, call SetKind first. AddVelocity
  // comes through here too.
  if (_kind == BodyKind::Dynamic) _velocity = ToVector2(velocity);
}

void Body::OnEnable() {
  CollisionSpace::Of(GetWorld()).Add(*this);
}
void Body::OnDisable() {
  CollisionSpace::Of(GetWorld()).Remove(*this);
}

}  // namespace Skelder
