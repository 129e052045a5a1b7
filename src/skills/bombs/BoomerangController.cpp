#include "skills/bombs/BoomerangController.h"

#include "characters/AttackReceiverController.h"
#include "characters/BlowController.h"
#include "characters/HitController.h"
#include "characters/PlayerController.h"
#include "engine/physics/Collider.h"
#include "skills/projectiles/Shot.h"

namespace Skelder {

namespace {
Vec2 ToTheSide(Vec2 way, float scale) {
  Vec2 direction = way.Normalized();
  return Vec2{direction.y, -direction.x} * scale;
}
}  // namespace

void BoomerangController::StartCallback() {
  const Skelder::BoomerangProperties& thrown = _boomerangProperties;
  _home = ToVector2(GetObject().Position());
  _target = thrown.TargetPosition;
  _swing = ToTheSide(_target - _home, thrown.CurveScale);
  _thrower = GetNetwork().FindObject(thrown.PlayerNetId);
  _targetPlayer = thrown.TargetNetId ? GetNetwork().FindObject(thrown.TargetNetId) : nullptr;
}

void BoomerangController::FixedUpdateLoop() {
  if (!IsServer() || _unspawned) return;
  FollowPlayers();
  const bool hasArrived = MoveOn(), hasBroken = Strike();
  if (hasArrived || hasBroken) Unspawn();
}

void BoomerangController::FollowPlayers() {
  if (_thrower) _home = ToVector2(_thrower->Position());
  if (!_targetPlayer || !_isFollowing) return;
  Vec2 place = ToVector2(_targetPlayer->Position());
  _isFollowing = Distance(place, _boomerangProperties->TargetPosition) <= _boomerangProperties->FollowRange;
  if (_isFollowing) _target = place;
}

bool BoomerangController::MoveOn() {
  constexpr float fading = 0.95f;
  const Skelder::BoomerangProperties& thrown = _boomerangProperties;
  const Vec2 goal = _isReturning ? _home : _target, place = ToVector2(GetObject().Position());
  _swing = _swing * fading;
  Vec2 step = ((goal - place).Normalized() + _swing).Normalized() * thrown.Speed;
  if ((goal - place).Length() < step.Length()) step = goal - place;
  GetObject().SetPosition(GetObject().Position() + ToVector3(step));
  if (Distance(place + step, goal) > thrown.BoomerangRadius) return false;
  if (_isReturning) return true;
  TurnBack();
  return false;
}

void BoomerangController::TurnBack() {
  _isReturning = true;
  _swing = ToTheSide(_home - _target, _boomerangProperties->CurveScale);
}

bool BoomerangController::Strike() {
  const Skelder::BoomerangProperties& thrown = _boomerangProperties;
  bool hasBroken = false;
  for (const auto& hit : HitController::CheckHitColliders(GetWorld(), {.Attacker = thrown,
                                                                      .Position = GetObject().Position(),
                                                                      .Radius = thrown.BoomerangRadius,
                                                                      .CheckTick = Tick()})) {
    SceneObject& struck = hit.HitCollider->GetObject();
    if (!_isReturning && _targetPlayer == &struck) TurnBack();
    // It touches a player on several ticks, and again on its way back, but this is one blow.
    const auto* known = struck.Get<AttackReceiverController>();
    if (known && known->AlreadyReceivedAttack(thrown.AttackId)) continue;
    BlowController::ReceiveBlast(struck, HitOn(hit.HitPoint, hit.HitDir));
    if (struck.Get<PlayerController>()) continue;
    hasBroken = true;
    const auto* identity = struck.Get<NetworkIdentity>();
    const Skelder::NetId id = identity ? identity->Id() : 0;
    IsClient() ? ShowBreak(id, hit.HitPoint) : RpcOnServerCollide(id, ToVector2(hit.HitPoint));
  }
  return hasBroken;
}

HitData BoomerangController::HitOn(Vec3 point, Vec3 direction) const {
  const Skelder::BoomerangProperties& thrown = _boomerangProperties;
  return {.AttackerId = thrown.PlayerNetId,
          .HitId = thrown.AttackId,
          .Damage = thrown.Damage,
          .KnockBackForce = static_cast<float>(thrown.Knockback),
          .Direction = direction,
          .HitPoint = point,
          .SkillCategory = SkillCategory::Boomerang};
}

void BoomerangController::ShowBreak(Skelder::NetId struck, Vec3 place) {
  GetObject().Each<IProjectile>([&](IProjectile& observer) { observer.OnServerHitTarget(place, struck); });
}

void BoomerangController::OnServerCollide(Skelder::NetId struck, Vec2 place) {
  const Vec3 point = ToVector3(place);
  if (SceneObject* object = HitController::FindStruck(GetWorld(), struck, point))
    ReceiveHit(*object, HitOn(point, (point - GetObject().Position()).Normalized()));
  ShowBreak(struck, point);
}

}  // namespace Skelder
