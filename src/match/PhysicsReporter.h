#pragma once

#include "engine/physics/Collider.h"

namespace Skelder {

// Receives the contacts of another object's collider from its PhysicsReporter.
class IPhysicsObserver {
public:
  virtual ~IPhysicsObserver() = default;
  virtual void OnReporterCollisionExit(Collider& other) = 0;
  virtual void OnReporterCollisionEnter(Collider& other) = 0;
  virtual void OnReporterTriggerExit(Collider& other) = 0;
  virtual void OnReporterTriggerEnter(Collider& other) = 0;
};

// Reports the contacts of its own collider to another object.
class PhysicsReporter final : public Component, public ITriggerObserver, public IContactObserver {
public:
  Ref<SceneObject> TargetObject;
  static constexpr auto Fields = FieldList(Field("TargetObject", &PhysicsReporter::TargetObject));

  void OnTriggerEnter(Collider& other) override { Report(&IPhysicsObserver::OnReporterTriggerEnter, other); }
  void OnTriggerExit(Collider& other) override { Report(&IPhysicsObserver::OnReporterTriggerExit, other); }
  void OnContactEnter(Collider& other) override {
    Report(&IPhysicsObserver::OnReporterCollisionEnter, other);
  }
  void OnContactExit(Collider& other) override { Report(&IPhysicsObserver::OnReporterCollisionExit, other); }

private:
  void Report(void (IPhysicsObserver::*operation)(Collider&), Collider& other) {
    if (SceneObject* target = TargetObject.Get())
      target->Each<IPhysicsObserver>([&](IPhysicsObserver& observer) { (observer.*operation)(other); });
  }
};

// Pushes its body towards another object and turns to face it.
class PhysicalFollowTarget final : public Component, public IFrameObserver {
public:
  Ref<SceneObject> target;
  float speed = 10;
  static constexpr auto Fields =
      FieldList(Field("target", &PhysicalFollowTarget::target), Field("speed", &PhysicalFollowTarget::speed));

protected:
  void OnFrame() override {
    if (!target) return;
    SceneObject& object = GetObject();
    Vec3 way = (target->Position() - object.Position()).Normalized();
    if (Body* body = object.Get<Body>()) body->AddForce(way * speed);
    object.SetRotation(Quat::LookRotation(way));
  }
};

}  // namespace Skelder
