#pragma once

#include <vector>

#include "engine/Curve.h"
#include "engine/Names.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/canvas/Graphics.h"

// Rewards that appear and fly to the place where they are counted. Lengths are in canvas units, times in
// seconds.
namespace Skelder {

// Creates small pictures around its object, which then fly to a target.
class UITween_CurrenciesToTarget final : public Component, public IFrameObserver {
public:
  struct Burst {
    float Time = 0;
    CurveRange Count;  // over the time in which they are created
    int32_t Repeat = 1;
    float Interval = 0;
    static constexpr auto Fields =
        FieldList(Field("Time", &Burst::Time), Field("Count", &Burst::Count), Field("Repeat", &Burst::Repeat),
                  Field("Interval", &Burst::Interval));
  };

  PictureName Sprite;
  Ref<SceneObject> Target;
  float Delay = 0, Duration = 1;
  bool Loop = false, PlayOnAwake = false;
  CurveRange Rate;  // per second, over the seconds since the start
  std::vector<Burst> Bursts;

  // For each picture
  Vec2 Range;  // the largest distance from the middle at which it appears
  Vec2 StartSize{60, 60};
  CurveRange StartLife{1};  // over the time in which they are created
  CurveRange StartRotation;
  CurveRange RotationOverLifeTime;  // degrees per second
  CurveRange ScaleOverLifeTime{1};
  Vec2 Noise;
  CurveRange NoiseOverLife{1};
  // The flight begins at this age and takes the rest of its life.
  float DelayToTarget = 0;
  CurveRange MoveCurve{Curve({{0, 0}, {1, 1}})};  // from where it has appeared to the target
  CurveRange MoveXOffset, MoveYOffset;

  // Both stop what an earlier call has started. Pictures that are already there continue.
  void Play();
  void Stop();
  bool IsPlaying() const { return _isPlaying; }
  size_t Flying() const { return _pool.size(); }

  void OnFrame() override;

  using Self = UITween_CurrenciesToTarget;
  static constexpr auto Fields = FieldList(
      Field("Sprite", &Self::Sprite), Field("Target", &Self::Target), Field("Delay", &Self::Delay),
      Field("Duration", &Self::Duration), Field("Loop", &Self::Loop),
      Field("PlayOnAwake", &Self::PlayOnAwake), Field("Rate", &Self::Rate), Field("Bursts", &Self::Bursts),
      Field("Range", &Self::Range), Field("StartSize", &Self::StartSize),
      Field("StartLife", &Self::StartLife), Field("StartRotation", &Self::StartRotation),
      Field("RotationOverLifeTime", &Self::RotationOverLifeTime),
      Field("ScaleOverLifeTime", &Self::ScaleOverLifeTime), Field("Noise", &Self::Noise),
      Field("NoiseOverLife", &Self::NoiseOverLife), Field("DelayToTarget", &Self::DelayToTarget),
      Field("MoveCurve", &Self::MoveCurve), Field("MoveXOffset", &Self::MoveXOffset),
      Field("MoveYOffset", &Self::MoveYOffset));

protected:
  void Start() override {
    if (PlayOnAwake) Play();
  }

private:
  struct Particle {
    Ref<SceneObject> Object;
    Vec2 Origin;
    float Life = 1, Age = 0;
    float Share = 0;  // selects a value between two curves
  };
  void Emit(float seconds);
  void Spawn();
  void Move(Particle& particle, float seconds) const;

  std::vector<Particle> _pool;
  std::vector<Tween> _bursts;
  float _currentTime = 0, _nextAt = 0;
  bool _isPlaying = false;
};

// A label that counts up or down to a number.
class UITween_Add_Currency final : public Component, public IFrameObserver {
public:
  int32_t From = 0, To = 0;
  bool FromCurrent = false;  // starts with the present number of the label
  float Duration = 1;
  CurveRange Curve{Skelder::Curve({{0, 0}, {1, 1}})};  // from `From` to `To`
  std::string Prefix, Suffix;
  bool PlayOnEnable = false;
  BoundAction OnStopEvent;

  void Play();
  void PlayTo(int32_t value);
  // Adds to the number that it has reached.
  void PlayAdd(int32_t value);
  void Stop() { _isPlaying = false; }  // keeps the present number

  void OnFrame() override;

  using Self = UITween_Add_Currency;
  static constexpr auto Fields =
      FieldList(Field("From", &Self::From), Field("To", &Self::To), Field("FromCurrent", &Self::FromCurrent),
                Field("Duration", &Self::Duration), Field("Curve", &Self::Curve),
                Field("Prefix", &Self::Prefix), Field("Suffix", &Self::Suffix),
                Field("PlayOnEnable", &Self::PlayOnEnable), Field("OnStop", &Self::OnStopEvent));

protected:
  void ValuesSet() override;
  void Awake() override;
  void OnEnable() override {
    if (PlayOnEnable) Play();
  }

private:
  void Show(int32_t value);
  bool _isPlaying = false, _keepsAdded = false;
  float _time = 0;
};

}  // namespace Skelder
