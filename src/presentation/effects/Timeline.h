#pragma once

#include "engine/Curve.h"
#include "engine/view/Camera.h"
#include "engine/view/ParticleSystem.h"

// Components that move, colour or light an effect while it plays. They stand beside its particle system:
//
//   "ParticleSystem": {...}, "KXEParticleTimer": {}, "KXEMain": {},
//   "Light": {"Kind": "Point"}, "KXEParticleLight": {"ColorOverLife": [[0, "#ffd84a"], [1, "#000000"]]}
namespace Skelder {

// How far an effect has come, for the components beside it. After each run its object returns to where it
// was.
class KXEMain final : public Component, public IFrameObserver {
public:
  bool Play = true;        // while false nothing happens
  float Antecipation = 0;  // seconds by which it begins before the delay has passed
  static constexpr auto Fields =
      FieldList(Field("Play", &KXEMain::Play), Field("Antecipation", &KXEMain::Antecipation));

  // The clock, in seconds. The delay counts as a part of the time and of the duration.
  bool Playing = false;
  float Time = 0, Duration = 1, Delay = 0;

  bool IsPlaying() const { return Playing && _isRunning; }
  float GetProgress() const;                    // from 0 to 1
  float Progress() const { return _progress; }  // as it was in its last frame
  Vec3 RestPosition() const { return _restPosition; }
  Vec3 RestScale() const { return _restScale; }
  Quat RestRotation() const { return _restRotation; }

  void OnFrame() override;

protected:
  void Start() override { SetRest(); }

private:
  void SetRest();
  void ReturnToRest();

  float _progress = 0;
  bool _isRunning = false;
  Vec3 _restPosition, _restScale{1, 1, 1};
  Quat _restRotation;
};

// A component that acts while the timeline beside it runs.
class TimelineComponent : public Component, public IFrameObserver {
protected:
  void ValuesSet() override;
  KXEMain& Main() const { return *Get<KXEMain>(); }
};

// Lets the timeline run with the particle system.
class KXEParticleTimer final : public TimelineComponent {
public:
  void OnFrame() override;
};

// Begins the particle system anew each time that it has ended.
class KXELooper final : public TimelineComponent {
public:
  void OnFrame() override;
};

class KXEParticleLight final : public TimelineComponent {
public:
  Gradient ColorOverLife;
  static constexpr auto Fields = FieldList(Field("ColorOverLife", &KXEParticleLight::ColorOverLife));
  void OnFrame() override;
};

// Always shows the camera its front.
class KXELookAtCam final : public Component, public IFrameObserver {
public:
  void OnFrame() override;
};

}  // namespace Skelder
