#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/Curve.h"
#include "engine/Names.h"
#include "engine/Template.h"
#include "engine/view/ParticleSystem.h"

// Things in the arena that throw harmless effects.
namespace Skelder {

enum class CastingType {
  Burst,     // at all targets at the same time
  Loop,      // at one target after another, then a pause
  PingPong,  // to the last target and back again, after charging
  Random
};
constexpr auto EnumTable(CastingType) {
  return EnumNames<CastingType>({{"Burst", CastingType::Burst},
                                 {"Loop", CastingType::Loop},
                                 {"PingPong", CastingType::PingPong},
                                 {"Random", CastingType::Random}});
}

// Throws projectiles from its nozzle at its targets. Starts when Cast is called.
class VFXArenaCaster final : public Component, public IFrameObserver {
public:
  Ref<SceneObject> Nozzle;
  std::vector<Ref<SceneObject>> Target_List;
  CastingType Casting_Type = CastingType::Burst;
  // Hit and Status are optional and are shown when the projectile arrives.
  TemplateOf<> Projectile, Hit, Status;
  Ref<ParticleSystem> Casting, Birth;  // while it charges, and when a projectile starts
  float DestroyDelay = 0, CastingTime = 0, LoopTime = 1, CastingInterval = 0;  // seconds
  float HeightMultiplier = 1, SpeedMultiplier = 1;
  CurveRange Height = 0, Speed = 1;  // over the share of the way
  static constexpr auto Fields = FieldList(
      Field("Nozzle", &VFXArenaCaster::Nozzle), Field("TargetList", &VFXArenaCaster::Target_List),
      Field("CastingType", &VFXArenaCaster::Casting_Type), Field("Projectile", &VFXArenaCaster::Projectile),
      Field("Hit", &VFXArenaCaster::Hit), Field("Status", &VFXArenaCaster::Status),
      Field("Casting", &VFXArenaCaster::Casting), Field("Birth", &VFXArenaCaster::Birth),
      Field("DestroyDelay", &VFXArenaCaster::DestroyDelay),
      Field("CastingTime", &VFXArenaCaster::CastingTime), Field("LoopTime", &VFXArenaCaster::LoopTime),
      Field("CastingInterval", &VFXArenaCaster::CastingInterval),
      Field("HeightMultiplier", &VFXArenaCaster::HeightMultiplier),
      Field("SpeedMultiplier", &VFXArenaCaster::SpeedMultiplier), Field("Height", &VFXArenaCaster::Height),
      Field("Speed", &VFXArenaCaster::Speed));

  void Cast();
  void OnFrame() override;

private:
  void ProjectNow(size_t target);
  void CastLoop(double now);
  void CastPingPong(double now);

  bool _isPlaying = false, _isProjecting = false, _pong = false;
  double _passStarted = 0, _lastCast = 0;  // game time
  size_t _count = 0;                       // index of the next target
};

// A projectile that flies to a target.
class VFXArenaProjectile final : public Component, public IFrameObserver {
public:
  void StartProjectile(VFXArenaCaster& caster, SceneObject& target);
  void OnFrame() override;

private:
  void HitNow();
  Ref<VFXArenaCaster> _caster;
  Ref<SceneObject> _target;
  float _timer = 0;
  bool _isProjecting = false;
};

// Changes the colour of its particle system, unless that has several colours.
class VFX_KozzuRecolorParticle final : public Component {
public:
  void TintParticle(Color tint);
};

// Carries out the template's calls when the animator beside it reaches an event of a clip. OnEvents has a
// call, or a list of them, for each name of an event: {"StepLeft": {...}, "StepRight": {...}}.
class VFXAnimationEvent final : public Component {
public:
  std::map<std::string, BoundAction> OnEvents;
  BoundAction OnAnimationEvent;  // for the event "onAnimationEvent"
  static constexpr auto Fields = FieldList(Field("OnEvents", &VFXAnimationEvent::OnEvents),
                                           Field("OnAnimationEvent", &VFXAnimationEvent::OnAnimationEvent));

protected:
  void ValuesSet() override;
  void Start() override;

private:
  Connection _clipEvent;
};

void RegisterArenaEffects(ComponentRegistry& registry);

}  // namespace Skelder
