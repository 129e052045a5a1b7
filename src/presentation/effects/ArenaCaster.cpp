#include "presentation/effects/ArenaCaster.h"

#include <algorithm>
#include <set>

#include "engine/TemplateCall.h"
#include "engine/World.h"
#include "engine/view/Animator.h"
#include "engine/view/Stage.h"
#include "presentation/PassingEffect.h"

namespace Skelder {

void VFXArenaCaster::Cast() {
  _passStarted = GetWorld().Time.GameSeconds;
  _isPlaying = true;
}

void VFXArenaCaster::ProjectNow(size_t target) {
  if (Birth) Birth->Play();
  if (Casting) Casting->Stop();
  if (!Nozzle || !Target_List[target]) return;
  SceneObject* shown = MakeShown(GetWorld(), Projectile);
  if (!shown) return;
  shown->SetPlace(Nozzle->Position(), Nozzle->Rotation());
  shown->Add<VFXArenaProjectile>().StartProjectile(*this, *Target_List[target]);
}

void VFXArenaCaster::OnFrame() {
  if (!_isPlaying || Target_List.empty()) return;
  const double now = GetWorld().Time.GameSeconds;
  switch (Casting_Type) {
    case CastingType::Burst:
      if (now - _passStarted <= LoopTime) return;
      _passStarted = now;
      for (size_t i = 0; i < Target_List.size(); i++) ProjectNow(i);
      return;
    case CastingType::Loop:
      return CastLoop(now);
    case CastingType::PingPong:
      return CastPingPong(now);
    case CastingType::Random:
      if (now - _lastCast <= CastingInterval) return;
      _lastCast = now;
      // Never picks the last target, unless it is the only one.
      const int choices = std::max(1, static_cast<int>(Target_List.size()) - 1);
      return ProjectNow(static_cast<size_t>(GetWorld().Effects.Range(0, choices)));
  }
}

void VFXArenaCaster::CastLoop(double now) {
  if (now - _passStarted <= LoopTime) return;
  if (now - _lastCast > CastingInterval) {
    _lastCast = now;
    ProjectNow(_count++);
  }
  if (_count < Target_List.size()) return;
  _count = 0;
  _passStarted = now;
}

void VFXArenaCaster::CastPingPong(double now) {
  if (now - _lastCast >= LoopTime) {
    _isProjecting = false;
    _lastCast = now;
    return;
  }
  if (now - _lastCast < CastingTime && Casting && !Casting->IsPlaying()) Casting->Play();
  if (now - _lastCast > CastingInterval && !_isProjecting) {
    _isProjecting = true;
    ProjectNow(_count);
    if (!_pong) {
      _count++;
    } else if (_count > 0) {
      _count--;
    }
    if (_count == 0) _pong = false;
    if (_count == Target_List.size()) {  // the last target is hit a second time on the way back
      _pong = true;
      _count--;
    }
  }
}

void VFXArenaProjectile::StartProjectile(VFXArenaCaster& caster, SceneObject& target) {
  _caster = &caster;
  _target = &target;
  _isProjecting = true;
}

void VFXArenaProjectile::OnFrame() {
  if (!_isProjecting) return;
  if (!_caster || !_target || !_caster->Nozzle) {
    GetWorld().Destroy(&GetObject());
    return;
  }
  const Vec3 from = _caster->Nozzle->Position(), to = _target->Position();
  const float whole = Distance(from, to);
  const float covered = whole > 0 ? 1 - Distance(GetObject().Position(), to) / whole : 1;
  constexpr float anyShare = 0.5f;
  GetObject().SetPosition(Lerp(from, to, Clamp01(_timer)) +
                          Vec3{0, _caster->Height.At(covered, anyShare) * _caster->HeightMultiplier, 0});
  const float speed =
      std::clamp(_caster->Speed.At(covered, anyShare) * _caster->SpeedMultiplier, 0.01f, 100.f);
  _timer += GetWorld().Time.FrameSeconds * speed;
  if (_timer >= 1) HitNow();
}

void VFXArenaProjectile::HitNow() {
  _isProjecting = false;
  const Vec3 place = GetObject().Position();
  if (!_caster->Hit.empty())
    if (SceneObject* hit = MakeShown(GetWorld(), _caster->Hit)) {
      constexpr double seconds = 3;
      hit->SetPlace(place, GetObject().Rotation());
      GetWorld().After(
          seconds, [hit] { hit->GetWorld().Destroy(hit); }, hit);
    }
  if (!_caster->Status.empty())
    if (SceneObject* status = MakeShown(GetWorld(), _caster->Status)) status->SetPosition(place);
  GetObject().EachInChildren<ParticleSystem>([](ParticleSystem& particles) { particles.Stop(false); });
  GetWorld().After(
      _caster->DestroyDelay, [object = &GetObject()] { object->GetWorld().Destroy(object); }, &GetObject());
}

void VFX_KozzuRecolorParticle::TintParticle(Color tint) {
  auto* particles = Get<ParticleSystem>();
  if (particles && particles->StartColor.IsConstant()) particles->StartColor = tint;
}

void VFXAnimationEvent::ValuesSet() {
  const auto* animator = Get<Animator>();
  if (!animator) throw ContentError(GetObject().Name + ": the events of clips need an Animator beside them");
  auto* stage = GetWorld().FindService<Stage>();
  if (!stage) return;
  std::set<std::string> known;
  for (const auto& [name, clip] : stage->Animators.Get(animator->PlanName)->Clips)
    for (const ClipEvent& event : clip->Events) known.insert(event.Name);
  for (const auto& [event, calls] : OnEvents)
    if (!known.contains(event))
      throw ContentError("OnEvents: expected an event of a clip of " + animator->PlanName + ", found \"" +
                         event + "\"");
}

void VFXAnimationEvent::Start() {
  _clipEvent = Get<Animator>()->ClipEventFired.Connect([this](const std::string& name) {
    if (name == "onAnimationEvent") OnAnimationEvent();
    if (const auto calls = OnEvents.find(name); calls != OnEvents.end()) calls->second();
  });
}

void RegisterArenaEffects(ComponentRegistry& registry) {
  registry.Add<VFXArenaCaster>();
  registry.Add<VFX_KozzuRecolorParticle>();
  registry.Add<VFXAnimationEvent>();
  AddCall(registry, "VFXArenaCaster.cast", &VFXArenaCaster::Cast);
  AddCall(registry, "VFX_KozzuRecolorParticle.TintParticle", &VFX_KozzuRecolorParticle::TintParticle);
}

}  // namespace Skelder
