/*
 * Counts down a thrown bomb and sets it off once. Server and clients compare the synced explosion
 * tick with their own tick, so no message announces the explosion. Both notify the observers on
 * the object; then a client only draws the blast, while the server lets the subclass do the harm
 * and schedules the unspawn. Until then, the bomb also answers whether a point or a collider is
 * within its reach.
 */
#include "skills/bombs/TimeBombController.h"

#include "characters/HitController.h"
#include "engine/CodeNeeds.h"
#include "engine/physics/CollisionSpace.h"
#include "match/GameObjectFactory.h"
#include "net/ServerSpawnController.h"
#include "skills/bombs/Blast.h"
#include "skills/bombs/Bombs.h"

namespace Skelder {

// FixedUpdateLoop uses the Collider without checking for null, so the object must have one.
const Needs<TimeBombController, Collider> needs;

// The comparison is strict: with ExplosionTick 100, a client that starts the bomb at tick 100
// still shows the explosion, but one that starts it at 101 doesn't.
void TimeBombController::StartClientCallback() {
  _hasExploded = !IsServer() && Tick() > _timeBombProperties->ExplosionTick;
}

void TimeBombController::FixedUpdateLoop() {
  if (_hasExploded || Tick() < _timeBombProperties->ExplosionTick) return;
  // Set before the observers run, so that HasExploded() is already true inside OnExplode, and
  // later steps return early.
  _hasExploded = true;
  GetObject().Each<ITimeBomb>([](ITimeBomb& observer) { observer.OnExplode(); });
  if (!IsServer())
    return Blast{.Attacker = _timeBombProperties.Get(),
                 .Position = GetObject().Position(),
                 .Radius = _timeBombProperties->Radius}
        .ShowOnScenery(GetWorld());
  Get<Collider>()->SetEnabled(false);  // bots no longer have to avoid it
  Explode();
  UnspawnAfterDelay(UnspawnDelay());
}

// An obstacle between the bomb and the point gives cover, even within the radius.
bool TimeBombController::CollideWithPoint(Vec3 point) const {
  if (_hasExploded) return false;
  Vec3 way = point - GetObject().Position();
  return way.Length() <= _timeBombProperties->Radius &&
         !CollisionSpace::Of(GetWorld())
              .Ray(GetObject().Position(), way, way.Length(), MaskOf(Layer::Obstacle));
}

// The collider is checked at an earlier tick, set back by the thrower's delay, and not at the
// current one.
bool TimeBombController::CollidingWithCollider(const Collider& collider) const {
  if (_hasExploded) return false;
  const SceneObject* thrower = GetNetwork().FindObject(GetOwnerId());
  return HitController::IsHittingCollider({.Attacker = _timeBombProperties.Get(),
                                           .Position = GetObject().Position(),
                                           .Radius = _timeBombProperties->Radius,
                                           .CheckTick = Tick() - HitController::DelayOf(thrower),
                                           .Walls = MaskOf(Layer::Obstacle)},
                                          collider)
      .has_value();
}

void TimeBombInflictDamageController::Explode() {
  const TimeBombProperties& bomb = _timeBombProperties;
  Blast{.Attacker = bomb,
        .Position = GetObject().Position(),
        .Radius = bomb.Radius,
        .Damage = bomb.Damage,
        .KnockBack = static_cast<float>(_knockBack),
        .AttackId = bomb.AttackId}
      .Explode(GetWorld());
}

void TimeBombMolotovController::Explode() {
  TimeBombInflictDamageController::Explode();
  // The fire gets its properties before it is spawned, as SetupAreaDamage demands.
  SceneObject& fire = Core().Match.GameObjectFactory->CreateNetworkObject(
      GameNetworkPrefabType::FireAreaDamageController, GetObject().Position());
  fire.Get<FireAreaDamageController>()->SetupAreaDamage(_fireProperties);
  ServerSpawnController::Of(GetWorld()).SpawnObject(fire);
}

}  // namespace Skelder
