#pragma once

#include <functional>
#include <memory>

#include "engine/Fields.h"
#include "engine/SceneObject.h"

// Values that change over time, without a component of their own:
//
//   ScaleTo(*panel, {1, 1, 1}, 0.25).SetEase(Ease::OutBack).OnComplete([] { ... });
//
// They run in game time, from the next frame on, and end with the object that they are started for: its
// callbacks are not called any more then.
namespace Skelder {

// clang-format off
enum class Ease {
  Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic,
  InQuart, OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InOutExpo,
  InCirc, OutCirc, InOutCirc, InBack, OutBack, InOutBack, InElastic, OutElastic, InOutElastic,
  InBounce, OutBounce, InOutBounce
};
constexpr auto EnumTable(Ease) {
  return EnumNames<Ease>({{"Linear", Ease::Linear},
    {"InSine", Ease::InSine}, {"OutSine", Ease::OutSine}, {"InOutSine", Ease::InOutSine},
    {"InQuad", Ease::InQuad}, {"OutQuad", Ease::OutQuad}, {"InOutQuad", Ease::InOutQuad},
    {"InCubic", Ease::InCubic}, {"OutCubic", Ease::OutCubic}, {"InOutCubic", Ease::InOutCubic},
    {"InQuart", Ease::InQuart}, {"OutQuart", Ease::OutQuart}, {"InOutQuart", Ease::InOutQuart},
    {"InQuint", Ease::InQuint}, {"OutQuint", Ease::OutQuint}, {"InOutQuint", Ease::InOutQuint},
    {"InExpo", Ease::InExpo}, {"OutExpo", Ease::OutExpo}, {"InOutExpo", Ease::InOutExpo},
    {"InCirc", Ease::InCirc}, {"OutCirc", Ease::OutCirc}, {"InOutCirc", Ease::InOutCirc},
    {"InBack", Ease::InBack}, {"OutBack", Ease::OutBack}, {"InOutBack", Ease::InOutBack},
    {"InElastic", Ease::InElastic}, {"OutElastic", Ease::OutElastic}, {"InOutElastic", Ease::InOutElastic},
    {"InBounce", Ease::InBounce}, {"OutBounce", Ease::OutBounce}, {"InOutBounce", Ease::InOutBounce}});
}
// clang-format on
// Of a time from 0 to 1; some go beyond 1 on their way.
float ApplyEase(Ease ease, float t);

struct TweenNode;

// Names a running change. A copy names the same one; an empty one takes every call and does nothing.
class Tween {
public:
  Tween() = default;
  explicit Tween(std::shared_ptr<TweenNode> node) : _node(std::move(node)) {}

  // Settings, before it first runs
  Tween& SetEase(Ease ease);  // OutQuad unless said otherwise
  Tween& SetDelay(double seconds);
  // -1 is without end. `backAndForth` turns around after each run.
  Tween& SetLoops(int count, bool backAndForth = false);
  Tween& IgnoreTimeScale();
  // Stays after its end, to be restarted.
  Tween& KeepWhenDone();
  Tween& OnUpdate(std::function<void()> call);
  Tween& OnComplete(std::function<void()> call);
  // When it ends in any way: completed, killed, or replaced.
  Tween& OnKill(std::function<void()> call);

  bool IsPlaying() const;
  bool IsAlive() const;
  // Ends it where it is, or with `complete` at its last value.
  void Kill(bool complete = false);
  void Restart();
  void Pause();
  void Play();

protected:
  friend class Sequence;
  std::shared_ptr<TweenNode> _node;
};

// Tweens one after another or side by side.
class Sequence : public Tween {
public:
  using Tween::Tween;
  Sequence& Append(Tween tween);
  Sequence& Join(Tween tween);  // begins with the one appended last
  Sequence& Insert(double atSeconds, Tween tween);
  Sequence& AppendInterval(double seconds);
  Sequence& AppendCallback(std::function<void()> call);
};
Sequence NewSequence(SceneObject& owner);

// `set` hears shares of the way from 0 to 1, eased.
Tween NewTween(SceneObject& owner, double seconds, std::function<void(float)> set,
               std::function<void()> begin = {});

template <class T>
Tween TweenValue(SceneObject& owner, T from, T to, double seconds, std::function<void(T)> set) {
  return NewTween(owner, seconds, [=](float t) { set(Lerp(from, to, t)); });
}
// From what `get` gives when it begins, after its delay.
template <class T, class Get, class Set>
Tween TweenTo(SceneObject& owner, Get get, Set set, T to, double seconds) {
  auto from = std::make_shared<T>();
  return NewTween(
      owner, seconds, [=](float t) { set(Lerp(*from, to, t)); }, [=] { *from = get(); });
}

Tween MoveTo(SceneObject& object, Vec3 position, double seconds);
Tween MoveLocalTo(SceneObject& object, Vec3 position, double seconds);
Tween ScaleTo(SceneObject& object, Vec3 scale, double seconds);
// Degrees; more than 180 turn the long way.
Tween TurnLocalTo(SceneObject& object, Vec3 degrees, double seconds);
Tween DelayedCall(SceneObject& owner, double seconds, std::function<void()> call);

// Swings around where it was, less and less: `vibrato` swings a second, back as far as forth at elasticity 1.
// The ease is that of each swing. `set` hears the distance from rest.
Tween Punch(SceneObject& owner, Vec3 by, double seconds, int vibrato, float elasticity,
            std::function<void(Vec3)> set);
Tween PunchScale(SceneObject& object, Vec3 by, double seconds, int vibrato = 10, float elasticity = 1);
Tween PunchPosition(SceneObject& object, Vec3 by, double seconds, int vibrato = 10, float elasticity = 1);
// Trembles in random directions, `vibrato` times a second.
Tween Shake(SceneObject& owner, Vec3 strength, double seconds, int vibrato, bool fadeOut,
            std::function<void(Vec3)> set);
Tween ShakePosition(SceneObject& object, Vec3 strength, double seconds, int vibrato = 10,
                    bool fadeOut = true);

}  // namespace Skelder
