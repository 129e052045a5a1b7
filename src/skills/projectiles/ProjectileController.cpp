#include "skills/projectiles/ProjectileController.h"

#include "characters/Hit.h"
#include "engine/physics/Collider.h"

namespace Skelder {

// When a client hears of a shot, the server's result for the path so far is still on its way. If something
// stands in this path, the shot waits there. It would otherwise fly on and hit an animal behind.
void ProjectileController::StartCallback() {
  _owner = GetNetwork().FindObject(_projectileProperties->PlayerNetId);
  if (IsServer()) return;
  const Vec3 origin = PlaceAt(_projectileProperties->SpawnTick), way = PlaceAt(Tick() - Ticks(1)) - origin;
  GetObject().SetPosition(origin + way);
  if (way == Vec3{}) return;
  const auto hits = HitController::CheckHitColliders(GetWorld(), ReachAfter(way));
  if (hits.Count == 0) return;
  GetObject().SetPosition(hits.HittingInfo[0].HitPoint);
  SetEnabled(false);
}

Vec3 ProjectileController::PlaceAt(Skelder::Tick tick) const {
  return ToVector3(_projectileProperties->PositionAt(tick), GetObject().Position().y);
}

void ProjectileController::FixedUpdateLoop() {
  if (!_projectileProperties->HasBegun(Tick())) return;
  _isColliding = CheckCollision();
  if (!_isColliding && !_projectileProperties->HasEnded(Tick())) return;
  SetEnabled(false);
  if (IsServer()) EndOnServer();
  if (IsClient()) ShowEnd();
}

void ProjectileController::ShowEnd() {
  if (std::exchange(_hasShownEnd, true)) return;
  OnEndShown();
  GetObject().Each<IProjectile>([](IProjectile& observer) { observer.OnClientHitTarget(); });
}

// Clients keep the object for a while, so that the trail can fade. In a match inside the client, the server's
// object must stay as long.
void ProjectileController::EndOnServer() {
  constexpr float FadeSeconds = 10;
  TellEnd();
  IsClient() ? UnspawnAfterDelay(FadeSeconds) : Unspawn();
}

void ProjectileController::TellEnd() {
  if (_isColliding) {
    auto* identity = _hitPlayer->Get<NetworkIdentity>();
    RpcOnServerCollide(identity ? identity->Id() : 0, ToVector2(GetObject().Position()));
    if (_owner)
      _owner->Each<IProjectile>([&](IProjectile& observer) {
        observer.ServerOnHit(*_owner, *_hitPlayer, _projectileProperties->AttackId);
      });
  } else {
    RpcOnServerMissed();
  }
}

HitController::HitTest ProjectileController::ReachAfter(Vec3 way) const {
  return {.Attacker = _projectileProperties.Get(),
          .Position = GetObject().Position(),
          .Radius = _projectileProperties->ProjectileRadius,
          .CheckTick = Tick() - HitController::DelayOf(_owner.Get()),
          .Way = way};
}

bool ProjectileController::CheckCollision() {
  const Vec3 before = GetObject().Position(), way = PlaceAt(Tick()) - before;
  if (way == Vec3{}) return false;
  GetObject().SetPosition(before + way);
  auto hits = HitController::CheckHitColliders(GetWorld(), ReachAfter(way));
  if (hits.Count == 0) return false;
  const auto& first = hits.HittingInfo[0];
  GetObject().SetPosition(before + way * Clamp01(Dot(first.HitPoint - before, way) / way.SqrLength()));
  Strike(first.HitCollider->GetObject(), first.HitPoint);
  return true;
}

void ProjectileController::Strike(SceneObject& struck, Vec3 point) {
  const Skelder::ProjectileProperties& shot = _projectileProperties;
  _hitPlayer = &struck;
  ReceiveHit(struck, {.AttackerId = shot.PlayerNetId,
                      .HitId = shot.AttackId,
                      .Damage = shot.Damage,
                      .KnockBackForce = shot.Knockback,
                      .Direction = ToVector3(shot.Dir),
                      .HitPoint = point,
                      .TravelledDistancePercentage = CalculateTravelledDistancePercentage(),
                      .SkillCategory = shot.Category,
                      .HasSlow = shot.HasSlow});
}

float ProjectileController::CalculateTravelledDistancePercentage() const {
  float range = _projectileProperties->MaxDistance;
  return range > 0 ? Clamp01(_projectileProperties->Distance(Tick()) / range) : 0;
}

bool ProjectileController::CollideWithPoint(Vec3 point) const {
  return Distance(ToVector2(point), ToVector2(GetObject().Position())) <=
         _projectileProperties->ProjectileRadius;
}

bool ProjectileController::CollidingWithCollider(const Collider& collider) const {
  return HitController::IsHittingCollider(ReachAfter({}), collider).has_value();
}

// Clients

void ProjectileController::OnServerCollide(Skelder::NetId hitNetId, Vec2 collision) {
  SetEnabled(false);
  Vec3 position = _isColliding ? GetObject().Position() : ToVector3(collision, GetObject().Position().y);
  SceneObject* struck = HitController::FindStruck(GetWorld(), hitNetId, position);
  if (struck && _hitPlayer != struck) Strike(*struck, position);
  if (!_hasShownEnd) GetObject().SetPosition(position);
  ShowEnd();
  GetObject().Each<IProjectile>(
      [&](IProjectile& observer) { observer.OnServerHitTarget(position, hitNetId); });
}

void ProjectileController::OnServerMissed() {
  SetEnabled(false);
  GetObject().Each<IProjectile>([](IProjectile& observer) { observer.OnServerMissedTarget(); });
}

}  // namespace Skelder
