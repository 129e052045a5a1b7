#include "skills/bombs/FireAreaDamageController.h"

#include <algorithm>

#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "core/Layers.h"
#include "engine/CodeNeeds.h"
#include "engine/physics/Collider.h"
#include "match/CollisionTriggerController.h"
#include "skills/bombs/Bombs.h"

namespace Skelder {

namespace {
constexpr Ticks AfterBurn(20);
}

// The area

const Needs<FireAreaDamageController, Collider, CollisionTriggerController> needs;

void FireAreaDamageController::StartCallback() {
  _startTick = Tick();
  Get<Collider>()->SetRadius(_fireProperties->Radius);
  if (!IsServer()) return;
  _onLeave = Get<CollisionTriggerController>()->OnCollisionTriggerExit.Connect([this](SceneObject& player) {
    // Also when the server stops and removes the object, players must leave the fire.
    if (IsServer() && IsFiring()) SetOnFire(player, Tick() + AfterBurn);
  });
}

void FireAreaDamageController::FixedUpdateLoop() {
  constexpr float unspawnDelay = 2;
  constexpr size_t mostAtOnce = 6;
  if (!IsServer() || _isOut) return;
  _isOut = Tick() >= End();
  if (_isOut) return UnspawnAfterDelay(unspawnDelay);
  std::array<CollisionTriggerController::CollisionData, mostAtOnce> inside;
  size_t count =
      Get<CollisionTriggerController>()->GetAllInsiderColliderNonAlloc(inside, MaskOf(Layer::Player));
  for (const auto& entry : std::span(inside).first(count)) {
    SceneObject& player = entry.CollisionCollider->GetObject();
    if (!player.Get<FireDamageController>()) SetOnFire(player, End() + AfterBurn);
  }
}

void FireAreaDamageController::SetOnFire(SceneObject& player, Skelder::Tick endTick) {
  const auto* controller = player.Get<PlayerController>();
  if (!controller || controller->NetId() == GetOwnerId()) return;
  OnAddFire(controller->NetId(), endTick);
  if (!IsClient()) RpcOnServerAddFire(controller->NetId(), endTick);
}

void FireAreaDamageController::OnAddFire(Skelder::NetId player, Skelder::Tick endTick) {
  if (SceneObject* burning = GetNetwork().FindObject(player))
    burning->GetOrAdd<FireDamageController>().AddFire(
        {_fireProperties->FireId, GetOwnerId(), _fireProperties->Damage, endTick});
}

bool FireAreaDamageController::CollideWithPoint(Vec3 point) const {
  return IsFiring() && (point - GetObject().Position()).Length() < _fireProperties->Radius;
}

bool FireAreaDamageController::CollidingWithCollider(const Collider& collider) const {
  return IsFiring() && Get<CollisionTriggerController>()->IsColliding(collider);
}

// The burning

void FireDamageController::AddFire(const FireConfig& fire) {
  RemoveFire(fire.FireId);
  _fires.push_back(fire);
}

void FireDamageController::RemoveFire(int32_t fireId) {
  std::erase_if(_fires, [fireId](const FireConfig& fire) { return fire.FireId == fireId; });
}

void FireDamageController::InflictDamage() {
  std::erase_if(_fires, [this](const FireConfig& fire) { return fire.Tick < Tick(); });
  for (const FireConfig& fire : std::vector(_fires))
    if (auto* health = Core().IsServer() ? Get<HealthController>() : nullptr)
      health->TakeDamage(fire.Damage, Network::Of(GetWorld()).FindObject(fire.PlayerId),
                         ChangeHealthOrigin::Unknown);
  GetObject().Each<IFire>(
      [isOut = _fires.empty()](IFire& observer) { isOut ? observer.StopFire() : observer.OnFire(); });
  if (_fires.empty()) GetWorld().Destroy(this);
}

}  // namespace Skelder
