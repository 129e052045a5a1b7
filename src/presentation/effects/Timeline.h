#pragma once

#include "engine/Curve.h"
#include "engine/view/Camera.h"
#include "engine/view/ParticleSystem.h"

// Components that move, colour or light an effect while it plays. They must be beside its particle system:
//
//   "ParticleSystem": {...}, "KXEParticleTimer": {}, "KXEMain": {},
//   "Light": {"Kind": "Point"}, "KXEParticleLight": {"ColorOverLife": [[0, "#ffd84a"], [1, "#000000"]]}
namespace Skelder {

// Tells the components beside it how much of the effect has been played. After each run, its object returns
// to its first position.
class KXEMain final : public Component, public IFrameObserver {
public:
  bool Play = true;        // false stops everything
  float Antecipation = 0;  // how many seconds before the end of the delay the effect begins
  // The time in seconds. The delay is part of the time and of the duration. A KXEParticleTimer beside it sets
  // these four in each frame.
  bool Playing = false;
  float Time = 0, Duration = 1, Delay = 0;
  static constexpr auto Fields =
      FieldList(Field("Play", &KXEMain::Play), Field("Antecipation", &KXEMain::Antecipation),
                Field("Playing", &KXEMain::Playing), Field("Time", &KXEMain::Time),
                Field("Duration", &KXEMain::Duration), Field("Delay", &KXEMain::Delay));

  bool IsPlaying() const { return Playing && _isRunning; }
  float GetProgress() const;                    // from 0 to 1
  float Progress() const { return _progress; }  // the value in the last frame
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

// The base class of components that work while the timeline beside them runs.
class TimelineComponent : public Component, public IFrameObserver {
protected:
  void ValuesSet() override;
  KXEMain& Main() const { return *Get<KXEMain>(); }
};

// Lets the timeline run together with the particle system.
class KXEParticleTimer final : public TimelineComponent {
public:
  void OnFrame() override;
};

// Starts the particle system again whenever it has ended.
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

// Always turns its front to the camera.
class KXELookAtCam final : public Component, public IFrameObserver {
public:
  void OnFrame() override;
};

}  // namespace Skelder
