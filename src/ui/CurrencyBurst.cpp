/*
 * Emits pictures that fly to a target, and counts a label up or down to a number. Play schedules
 * the bursts as delayed calls, while OnFrame adds the steady stream from Rate. Both create
 * pictures through Spawn, and OnFrame then moves, ages and removes those in the pool. Pictures
 * live by their own age, so they finish their flight after the emission has ended. The label keeps
 * its own time, and ends on the exact number before it runs its stop action.
 */
#include "ui/CurrencyBurst.h"

#include <algorithm>
#include <cmath>

#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/World.h"
#include "engine/canvas/Text.h"
#include "ui/Effects.h"

namespace Skelder {

// Currencies

void UITween_CurrenciesToTarget::Play() {
  Stop();
  _isPlaying = true;
  // The delay is part of Duration: with a Delay of 0.4 and a Duration of 1, Rate creates pictures
  // for only 0.6 seconds.
  _nextAt = Delay;
  for (const Burst& burst : Bursts) {
    for (int32_t i = 0; i < burst.Repeat; i++) {
      const float at = Delay + burst.Time + burst.Interval * static_cast<float>(i);
      _bursts.push_back(DelayedCall(GetObject(), at, [this, count = burst.Count] {
        const float wanted = count.At(_currentTime / Duration, GetWorld().Effects.Value());
        // A fraction rounds up: 2.5 creates three pictures.
        for (float made = 0; made < wanted; made++) Spawn();
      }));
    }
  }
}

void UITween_CurrenciesToTarget::Stop() {
  for (Tween& burst : _bursts) burst.Kill();
  _bursts.clear();
  _isPlaying = false;
  _currentTime = 0;
}

void UITween_CurrenciesToTarget::OnFrame() {
  const float seconds = GetWorld().Time.FrameSeconds;
  if (_isPlaying) Emit(seconds);
  for (Particle& particle : _pool) Move(particle, seconds);
  // Also drops pictures whose object was destroyed elsewhere.
  std::erase_if(_pool, [](const Particle& particle) {
    if (!particle.Object) return true;
    if (particle.Age < particle.Life) return false;
    particle.Object->GetWorld().Destroy(particle.Object.Get());
    return true;
  });
}

void UITween_CurrenciesToTarget::Emit(float seconds) {
  _currentTime += seconds;
  // Catches up after a long frame: at a rate of 10, a first frame of 0.25 seconds creates pictures
  // for 0, 0.1 and 0.2.
  while (_nextAt <= _currentTime) {
    const float rate = Rate.At(_nextAt, 1);
    if (rate <= 0) break;
    Spawn();
    _nextAt += 1 / rate;
  }
  if (_currentTime < Duration) return;
  // Play resets the time and schedules the bursts again, so the lines below must not run after it.
  if (Loop) return Play();
  _isPlaying = false;
  _currentTime = 0;
}

void UITween_CurrenciesToTarget::Spawn() {
  Random& random = GetWorld().Effects;
  SceneObject& made = GetWorld().Create("UI_Particle", &GetObject());
  auto& image = made.Add<Image>();
  image.Sprite = Sprite;
  image.TakesTouches = false;
  Particle particle{.Object = &made, .Share = random.Value()};
  particle.Origin = {random.Range(-1.f, 1.f) * Range.x, random.Range(-1.f, 1.f) * Range.y};
  // Never 0, because Move divides the age by it.
  particle.Life = std::max(0.01f, StartLife.At(_currentTime / Duration, particle.Share));
  made.Get<RectTransform>()->SetSize(StartSize);
  made.SetLocalRotation(Quat::AngleAxis(StartRotation.At(0, random.Value()), {0, 0, 1}));
  // Gives the picture its first position and scale without ageing it.
  Move(particle, 0);
  _pool.push_back(std::move(particle));
}

void UITween_CurrenciesToTarget::Move(Particle& particle, float seconds) const {
  if (!particle.Object) return;
  particle.Age += seconds;
  SceneObject& object = *particle.Object;
  const float share = particle.Share, life = particle.Age / particle.Life;
  // With a life of 2 and a delay of 0.5, the flight is half done at age 1.25. If the life isn't
  // longer than the delay, the picture never sets off.
  const float flight = particle.Life > DelayToTarget
                           ? Clamp01((particle.Age - DelayToTarget) / (particle.Life - DelayToTarget))
                           : 0;
  // Read anew in each frame, so the pictures follow a moving target. Without one, only the offsets
  // and the noise move them.
  const Vec3 target = Target ? GetObject().ToLocal(Target->Position()) : Vec3{};
  const Vec2 to = Target ? Vec2{target.x, target.y} : particle.Origin;
  // Each of them moves by its own part of the noise.
  const float now = static_cast<float>(std::fmod(GetWorld().Time.GameSeconds, 256.0));
  const float noise = (2 * PerlinNoise(now, share * 256) - 1) * NoiseOverLife.At(life, share);
  const Vec2 at = Lerp(particle.Origin, to, MoveCurve.At(flight, share)) +
                  Vec2{MoveXOffset.At(flight, share), MoveYOffset.At(flight, share)} + Noise * noise;
  object.SetLocalPosition({at.x, at.y, 0});
  // Rotation adds up from frame to frame, unlike position and scale, which are worked out anew
  // from the age.
  object.SetLocalRotation(object.LocalRotation() *
                          Quat::AngleAxis(RotationOverLifeTime.At(life, share) * seconds, {0, 0, 1}));
  const float scale = ScaleOverLifeTime.At(life, share);
  object.SetLocalScale({scale, scale, scale});
}

// Counting

void UITween_Add_Currency::ValuesSet() {
  // The other methods use the Text without a check and rely on this one.
  if (!Get<Text>()) throw ContentError(GetObject().Name + ": UITween_Add_Currency needs a Text beside it");
}

void UITween_Add_Currency::Awake() {
  if (!FromCurrent) return;
  const std::string& text = Get<Text>()->Value;
  char* end = nullptr;
  // Reads up to the first character that isn't part of a number: "120 gems" gives 120 and a
  // warning, "gems" gives 0 and a warning.
  From = static_cast<int32_t>(std::strtol(text.c_str(), &end, 10));
  if (text.empty() || *end) LogWarning("\"" + GetObject().Name + "\" can't count on from \"" + text + "\"");
}

void UITween_Add_Currency::Play() {
  _isPlaying = true;
  _time = 0;
}
void UITween_Add_Currency::PlayTo(int32_t value) {
  To = value;
  Play();
}
// Makes From follow each finished count: from 100, adding 20 ends at 120, and adding 5 after that
// counts from 120 to 125.
void UITween_Add_Currency::PlayAdd(int32_t value) {
  _keepsAdded = true;
  PlayTo(From + value);
}

void UITween_Add_Currency::Show(int32_t value) {
  Get<Text>()->Value = Prefix + std::to_string(value) + Suffix;
}

void UITween_Add_Currency::OnFrame() {
  if (!_isPlaying) return;
  _time += GetWorld().Time.FrameSeconds;
  if (_time < Duration) {
    // In double, because the difference of two int32_t values can overflow.
    const double way = static_cast<double>(To) - From;
    return Show(Truncate<int32_t>(From + way * Clamp01(Curve.At(_time / Duration, 1))));
  }
  _isPlaying = false;
  Show(To);
  if (_keepsAdded) From = To;
  // Comes last, so the action can start the next count.
  OnStopEvent();
}

}  // namespace Skelder
