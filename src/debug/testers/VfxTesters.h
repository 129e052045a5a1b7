#pragma once

#include <string>

#include "engine/Names.h"
#include "engine/Template.h"
#include "engine/physics/Collider.h"
#include "engine/view/Animator.h"
#include "engine/view/ParticleSystem.h"

// These components show the effects of a weapon again and again, for artists. The game's own scenes don't use
// them.
namespace Skelder {

class VFX_Projectile_Tester;

// Shoots, waits and shoots again.
class VFX_Gun_Tester final : public Component, public IFrameObserver {
public:
  TemplateOf<VFX_Projectile_Tester> Projectile;
  Ref<SceneObject> Nozzle;
  Ref<Animator> Shooter;      // Its parameter "Shooting" is true for as long as a shot takes.
  Ref<ParticleSystem> Birth;  // played when a shot leaves the weapon
  float ShootDelay = 0, CastDuration = 0.5f, LoopDuration = 1;  // in seconds
  bool Miss = false;                                            // whether all shots miss
  static constexpr auto Fields = FieldList(
      Field("Projectile", &VFX_Gun_Tester::Projectile), Field("Nozzle", &VFX_Gun_Tester::Nozzle),
      Field("Animator", &VFX_Gun_Tester::Shooter), Field("Birth", &VFX_Gun_Tester::Birth),
      Field("ShootDelay", &VFX_Gun_Tester::ShootDelay), Field("CastDuration", &VFX_Gun_Tester::CastDuration),
      Field("LoopDuration", &VFX_Gun_Tester::LoopDuration), Field("Miss", &VFX_Gun_Tester::Miss));

  // Allows one more shot in this round.
  void Cast() { _hasShot = false; }
  void OnFrame() override;

protected:
  void Start() override;

private:
  void BeginShot();
  void Shoot();
  void SetShooting(bool isShooting);

  double _startTime = 0;  // in game time
  bool _hasShot = false;
};

enum class ProjectionType { Forward, Target };
constexpr auto EnumTable(ProjectionType) {
  return EnumNames<ProjectionType>(
      {{"Forward", ProjectionType::Forward}, {"Target", ProjectionType::Target}});
}

// Flies straight ahead or to its target, and shows the effect of a hit or a miss there.
class VFX_Projectile_Tester final : public Component, public IFrameObserver, public ITriggerObserver {
public:
  ProjectionType ProjectionTime = ProjectionType::Forward;
  float Speed = 10;
  float Duration = 1;      // how long it flies straight ahead, in seconds
  float DestroyDelay = 1;  // the seconds between the hit and the end of this object
  Ref<SceneObject> Target;
  TemplateOf<> Hit, Miss;  // without a Hit, the projectile shows nothing and never ends
  bool Misses = false;
  static constexpr auto Fields = FieldList(
      Field("ProjectionTime", &VFX_Projectile_Tester::ProjectionTime),
      Field("Speed", &VFX_Projectile_Tester::Speed), Field("Duration", &VFX_Projectile_Tester::Duration),
      Field("DestroyDelay", &VFX_Projectile_Tester::DestroyDelay),
      Field("Target", &VFX_Projectile_Tester::Target), Field("Hit", &VFX_Projectile_Tester::Hit),
      Field("Miss", &VFX_Projectile_Tester::Miss));

  void OnFrame() override;
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider&) override {}

protected:
  void Start() override;

private:
  void FlyToTarget();
  void Arrive();

  double _startTime = 0;  // in game time
  bool _hasHit = false;
};

}  // namespace Skelder
