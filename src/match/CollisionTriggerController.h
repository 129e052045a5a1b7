#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "core/GameBehaviour.h"
#include "engine/Signal.h"
#include "engine/physics/Collider.h"
#include "match/PhysicsReporter.h"

namespace Skelder {

// Remembers which colliders are inside the triggers of its object, and since when. A collider that touches
// several of these triggers enters and leaves once. A disabled collider leaves at once. A destroyed collider
// is removed when the next one enters, and nobody is informed.
class CollisionTriggerController final : public GameBehaviour,
                                         public ITriggerObserver,
                                         public IPhysicsObserver {
public:
  struct CollisionData {
    Skelder::Tick Tick;  // when the collider entered
    Collider* CollisionCollider = nullptr;
  };

  // The argument is the object that entered or left.
  Signal<SceneObject&> OnCollisionTriggerEnter, OnCollisionTriggerExit;

  bool IsColliding(const Collider& collider) const { return Find(collider) != nullptr; }
  bool HasAnyColliderInside() const { return !_inside.empty(); }
  // Returns whether any object inside has a T.
  template <class T>
  bool HasAnyInside() const {
    return std::ranges::any_of(
        _inside, [](const Entry& entry) { return entry.Inside && entry.Inside->template Get<T>(); });
  }
  int32_t CollidingCount(const Collider& collider) const;
  // Return the colliders on these layers, in the order in which they entered. The first fills the caller's
  // buffer until it is full, and returns how many it wrote.
  size_t GetAllInsiderColliderNonAlloc(std::span<CollisionData> collisions, LayerMask layerMask) const;
  std::vector<CollisionData> GetAllInsideColliders(LayerMask layerMask) const;

  void AddCollider(Collider& collider);
  // A collider leaves with its last contact, or at once if `forced`.
  void RemoveCollider(Collider& collider, bool forced);
  // Makes the collider leave and enter again now.
  void ResetCollider(Collider& collider);
  void ResetAllColliders();

  void OnTriggerEnter(Collider& other) override { AddCollider(other); }
  void OnTriggerExit(Collider& other) override { RemoveCollider(other, false); }
  void OnReporterTriggerEnter(Collider& other) override { AddCollider(other); }
  void OnReporterTriggerExit(Collider& other) override { RemoveCollider(other, false); }
  void OnReporterCollisionEnter(Collider&) override {}
  void OnReporterCollisionExit(Collider&) override {}

private:
  struct Entry {
    Ref<Collider> Inside;
    Skelder::Tick EnterTick;
    int32_t Contacts = 1;
    Connection OnDisabled;
  };
  const Entry* Find(const Collider& collider) const;

  std::vector<Entry> _inside;  // in the order of entering
};

}  // namespace Skelder
