#include "skills/placed/EggLandmineController.h"

#include "characters/HealthController.h"
#include "characters/VisibilityController.h"
#include "characters/VisibilityInjectorController.h"
#include "core/Layers.h"
#include "engine/CodeNeeds.h"
#include "engine/physics/CollisionSpace.h"
#include "match/CollisionTriggerController.h"
#include "skills/placed/Placed.h"
#include "skills/placed/Reach.h"

namespace Skelder {

const Needs<EggLandmineController, VisibilityController, CollisionTriggerController> needs;

void EggLandmineController::Setup(int32_t damage, int32_t heal, SceneObject& owner) {
  _damage = damage;
  _heal = heal;
  _owner = Owner::Of(owner);
  _ownerId = _owner.PlayerNetId;
  ShowToTeam(GetObject(), owner);
}

void EggLandmineController::StartCallback() {
  TakeOnHidingPlaces();
}

// Inside a bush or a house, the egg is hidden like a player.
void EggLandmineController::TakeOnHidingPlaces() {
  constexpr float reach = 0.5f;
  auto& visibility = *Get<VisibilityController>();
  for (const Collider* collider :
       CollisionSpace::Of(GetWorld()).Overlap(GetObject().Position(), reach, MaskOf(Layer::Default))) {
    auto* place = collider->Get<VisibilityInjectorController>();
    if (place && !visibility.HasConfig(place->Configuration().Id)) place->OnBiomeEnter(GetObject());
  }
}

void EggLandmineController::FixedUpdateLoop() {
  _age += static_cast<float>(Clock::FixedStepSeconds);
  if (!_activated && _age >= _eggDuration) Unspawn();
}

void EggLandmineController::OnTriggerStay(Collider& other) {
  if (!IsServer() || _activated || _age < _delayBeforeStartCheckingForTrigger) return;
  SceneObject& player = other.GetObject();
  const auto* identity = player.Get<NetworkIdentity>();
  if (!identity || identity->Id() == GetOwnerId() || !player.Get<HealthController>()) return;
  ActivateEgg(player, _owner.IsFriend(player));
}

void EggLandmineController::ActivateEgg(SceneObject& player, bool isAlly) {
  constexpr float unspawnDelay = 3;
  auto* health = player.Get<HealthController>();
  if (!health || health->IsDead()) return;
  _activated = true;
  SceneObject* owner = GetNetwork().FindObject(GetOwnerId());
  if (isAlly) {
    // Healing shows a player who hides, so it must be worth it.
    if (!health->IsFullHp()) health->Heal(_heal, ChangeHealthOrigin::HealEggLandmine);
  } else if (owner) {
    health->TakeDamage(_damage, owner, ChangeHealthOrigin::DamageEggLandmine);
  }
  RpcActivateEgg(isAlly);
  UnspawnAfterDelay(unspawnDelay);
}

void EggLandmineController::OnActivateEgg(bool isAlly) {
  GetObject().Each<IEggLandmineObserver>(
      [&](IEggLandmineObserver& observer) { observer.OnActivate(isAlly); });
}

bool EggLandmineController::CollideWithPoint(Vec3 point) const {
  return IsInCircles(GetObject(), point);
}

bool EggLandmineController::CollidingWithCollider(const Collider& collider) const {
  return Get<CollisionTriggerController>()->IsColliding(collider);
}

}  // namespace Skelder
