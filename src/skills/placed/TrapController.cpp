#include "skills/placed/TrapController.h"

#include <algorithm>

#include "characters/HealthController.h"
#include "characters/MovementController.h"
#include "engine/CodeNeeds.h"
#include "match/CollisionTriggerController.h"
#include "net/NetworkProximityController.h"
#include "skills/placed/Placed.h"
#include "skills/placed/Reach.h"

namespace Skelder {

const Needs<TrapController, CollisionTriggerController, NetworkProximityController> needs;

void TrapController::Setup(int32_t damage, Ticks ticksDuration, SceneObject& owner) {
  _owner = Owner::Of(owner);
  _damage = damage;
  _ticksDuration = ticksDuration;
  ShowToTeam(GetObject(), owner);
}

float TrapController::CooldownInflictDamage() const {
  if (!_closing->HasBegun) return 0;
  auto whole = static_cast<float>((_closing->InflictDamage - _closing->Activation).Count);
  return whole > 0 ? Clamp01(static_cast<float>((Tick() - _closing->Activation).Count) / whole) : 1;
}

bool TrapController::CollideWithPoint(Vec3 point) const {
  return IsInCircles(GetObject(), point);
}

bool TrapController::CollidingWithCollider(const Collider& collider) const {
  return Get<CollisionTriggerController>()->IsColliding(collider);
}

bool TrapController::IsPrey(const Collider& collider) const {
  return collider.GetObject().Get<NetworkIdentity>() && !_owner.IsFriend(collider.GetObject());
}

void TrapController::OnTriggerEnter(Collider& other) {
  if (!IsServer() || _closing->HasBegun) return;
  if (Get<CollisionTriggerController>()->CollidingCount(other) == 2 && IsPrey(other)) ActivateTrap();
}

// After this, players have less than a second to leave the trap.
void TrapController::ActivateTrap() {
  constexpr int32_t seenWithin = 30;
  _closing = Closing{true, Tick(), Tick() + _ticksDuration};
  SetEnabled(true);
  Get<NetworkProximityController>()->visRange = seenWithin;
  GetNetwork().Server.RebuildObservers(*Identity());
}

void TrapController::FixedUpdateLoop() {
  if (!IsServer() || !_closing->HasBegun || _hasClosed) return SetEnabled(false);
  if (IsClosed()) Close();
}

void TrapController::Close() {
  constexpr Ticks held(20);
  constexpr float unspawnDelay = 2;
  _hasClosed = true;
  const Vec3 middle = GetObject().Position();
  Collider* caught = nullptr;
  float nearest = 0;
  for (const auto& [since, collider] : Get<CollisionTriggerController>()->GetAllInsideColliders(AllLayers)) {
    float distance = (collider->GetObject().Position() - middle).SqrLength();
    if (!IsPrey(*collider) || (caught && distance >= nearest)) continue;
    caught = collider;
    nearest = distance;
  }
  const Vec3 place = caught ? caught->GetObject().Position() : middle;
  if (caught) {
    if (auto* movement = caught->Get<MovementController>()) movement->LockMovement(held);
    if (auto* health = caught->Get<HealthController>())
      health->TakeDamage(_damage, GetNetwork().FindObject(GetOwnerId()), ChangeHealthOrigin::DamageTrap);
  }
  RpcOnActivate(ToVector2(place));
  UnspawnAfterDelay(unspawnDelay);
}

void TrapController::OnActivate(Vec2 position) {
  GetObject().Each<ITrap>([&](ITrap& observer) { observer.ActivateTrap(ToVector3(position)); });
}

}  // namespace Skelder
