/*
 * Drives effects from one clock. KXEParticleTimer copies the particle system's time into KXEMain,
 * which turns it into progress and saves or restores the object's rest values when a run begins or
 * ends; the other timeline components read from it.
 */
#include "presentation/effects/Timeline.h"

#include <algorithm>

#include "engine/Json.h"
#include "engine/World.h"
#include "engine/view/Stage.h"

namespace Skelder {

float KXEMain::GetProgress() const {
  auto counted = [this](float seconds) {
    // With a Delay of 1 and a Duration of 3, a Time of 2 gives 1 / 2 = 0.5. The upper limit stops
    // a large Antecipation from counting more time than has passed.
    return std::clamp(seconds - Delay + Antecipation, 0.f, std::max(seconds, 0.f));
  };
  const float whole = counted(Duration);
  return whole > 0 ? counted(Time) / whole : 1;
}

void KXEMain::OnFrame() {
  if (!Play) return;
  _progress = GetProgress();
  // Acts only when Playing changes. IsPlaying() also needs _isRunning, so other components wait
  // until the rest values are saved.
  if (std::exchange(_isRunning, Playing) == Playing) return;
  Playing ? SetRest() : ReturnToRest();
}

void KXEMain::SetRest() {
  _restPosition = GetObject().LocalPosition();
  _restScale = GetObject().LocalScale();
  _restRotation = GetObject().LocalRotation();
}

void KXEMain::ReturnToRest() {
  GetObject().SetLocalPosition(_restPosition);
  GetObject().SetLocalScale(_restScale);
  GetObject().SetLocalRotation(_restRotation);
}

void TimelineComponent::ValuesSet() {
  // Main() uses the timeline without a check, so its absence must be reported here.
  if (!Get<KXEMain>())
    throw ContentError(GetObject().Name + ": what follows a timeline needs a KXEMain beside it");
}

void KXEParticleTimer::OnFrame() {
  const auto* particles = Get<ParticleSystem>();
  if (!particles) return;
  const float delay = particles->StartDelay.At(0, 0);
  Main().Playing = particles->IsPlaying();
  Main().Time = particles->TimeSinceDelay() + delay;
  Main().Duration = particles->Duration + delay;
  Main().Delay = delay;
}

void KXELooper::OnFrame() {
  auto* particles = Get<ParticleSystem>();
  // Progress() is 0 before the first run, so the looper doesn't start an effect that has yet to
  // play.
  if (!particles || !Main().Play || Main().IsPlaying() || Main().Progress() != 1) return;
  particles->Stop();
  particles->Clear();
  particles->Play();
}

void KXEParticleLight::OnFrame() {
  auto* light = Get<Light>();
  if (light && Main().IsPlaying()) light->Tint = ColorOverLife.At(Main().GetProgress());
}

void KXELookAtCam::OnFrame() {
  const Camera* camera = Stage::MainCameraOf(GetWorld());
  if (!camera) return;
  const Vec3 way = camera->GetObject().Position() - GetObject().Position();
  // A zero vector has no direction, so the rotation stays as it is.
  if (way != Vec3{}) GetObject().SetRotation(Quat::LookRotation(way));
}

}  // namespace Skelder
