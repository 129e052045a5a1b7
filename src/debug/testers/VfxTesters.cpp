/*
 * Runs a gun that shoots in a loop, and the projectiles it makes. The gun's OnFrame decides when a
 * shot begins, BeginShot schedules Shoot, and Shoot makes the projectile and hands it the gun's
 * Miss setting. The projectile moves in its own OnFrame until time, its target or a trigger leads
 * to Arrive.
 */
#include "debug/testers/VfxTesters.h"

#include "engine/World.h"
#include "presentation/PassingEffect.h"

namespace Skelder {

void VFX_Gun_Tester::Start() {
  _startTime = GetWorld().Time.GameSeconds;
}

void VFX_Gun_Tester::OnFrame() {
  const double now = GetWorld().Time.GameSeconds;
  // BeginShot restarts the clock, so LoopDuration counts from the shot. With 0.5 and 1 second,
  // shots begin about every 1.5 seconds. If LoopDuration is the shorter one, the clock usually
  // restarts before a shot is due.
  if (!_hasShot && now - _startTime > CastDuration) BeginShot();
  if (now - _startTime > LoopDuration) {
    _startTime = now;
    _hasShot = false;
  }
}

void VFX_Gun_Tester::BeginShot() {
  _startTime = GetWorld().Time.GameSeconds;
  _hasShot = true;
  SetShooting(true);
  GetWorld().After(
      ShootDelay, [this] { Shoot(); }, this);
}

void VFX_Gun_Tester::Shoot() {
  if (Birth) Birth->Play();
  if (SceneObject* shot = Nozzle ? MakeShown(GetWorld(), Projectile) : nullptr) {
    shot->SetPlace(Nozzle->Position(), Nozzle->Rotation());
    if (auto* flight = shot->Get<VFX_Projectile_Tester>()) flight->Misses = Miss;
  }
  constexpr double shootingSeconds = 0.1;
  GetWorld().After(
      shootingSeconds, [this] { SetShooting(false); }, this);
}

void VFX_Gun_Tester::SetShooting(bool isShooting) {
  if (Shooter) Shooter->SetFloat("Shooting", isShooting ? 1 : 0);
}

void VFX_Projectile_Tester::Start() {
  _startTime = GetWorld().Time.GameSeconds;
}

void VFX_Projectile_Tester::OnFrame() {
  if (ProjectionTime == ProjectionType::Target) return FlyToTarget();
  const Clock& time = GetWorld().Time;
  if (time.GameSeconds - _startTime > Duration) return Arrive();
  GetObject().SetPosition(GetObject().Position() +
                          GetObject().Forward() * (static_cast<float>(time.FrameSeconds) * Speed));
}

// Covers a share of the remaining way in each frame, so the flight slows down near the target. At
// Speed 10 and a frame of 0.02 seconds the share is 0.2: 5 units away becomes 4.
void VFX_Projectile_Tester::FlyToTarget() {
  if (!Target) return;
  constexpr float near = 0.01f;
  const Vec3 target = Target->Position();
  if (Distance(GetObject().Position(), target) > near) {
    const float share = Clamp01(static_cast<float>(GetWorld().Time.FrameSeconds) * Speed);
    // `next` is one step further on and only gives the direction to look in. At a share of 1 both
    // are the target, and there is no direction to turn to.
    const Vec3 place = Lerp(GetObject().Position(), target, share), next = Lerp(place, target, share);
    GetObject().SetPosition(place);
    if (next != place) GetObject().SetRotation(Quat::LookRotation(next - place));
  }
  if (Distance(GetObject().Position(), target) <= near) Arrive();
}

void VFX_Projectile_Tester::OnTriggerEnter(Collider&) {
  LogInfo("Hit");
  Arrive();
}

void VFX_Projectile_Tester::Arrive() {
  // OnFrame and OnTriggerEnter can both call this again before the object is destroyed. The
  // exchange lets only the first arrival show an effect and schedule the end.
  if (Hit.empty() || std::exchange(_hasHit, true)) return;
  ShowPassingEffect(GetWorld(), Misses ? Miss : Hit, GetObject().Position(), GetObject().Rotation());
  GetWorld().After(
      DestroyDelay, [object = &GetObject()] { object->GetWorld().Destroy(object); }, &GetObject());
}

}  // namespace Skelder
