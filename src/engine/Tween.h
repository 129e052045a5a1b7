#pragma once

#include <functional>
#include <memory>

#include "engine/Fields.h"
#include "engine/SceneObject.h"

// Changes values over time, without a component:
//
//   ScaleTo(*panel, {1, 1, 1}, 0.25).SetEase(Ease::OutBack).OnComplete([] { ... });
//
// Tweens run in game time from the next frame on. They end when the object for which they were started is
// destroyed, and their callbacks are then not called.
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
// `t` is from 0 to 1. The result of some eases is outside this range for a while.
float ApplyEase(Ease ease, float t);

struct TweenNode;

// Refers to a running change. Copies refer to the same one. All calls on an empty Tween do nothing.
class Tween {
public:
  Tween() = default;
  explicit Tween(std::shared_ptr<TweenNode> node) : _node(std::move(node)) {}

  // These settings must be made before the tween starts.
  Tween& SetEase(Ease ease);  // the default is OutQuad
  Tween& SetDelay(double seconds);
  // -1 repeats it forever. With `backAndForth`, every second run goes backwards.
  Tween& SetLoops(int count, bool backAndForth = false);
  // It can be restarted after its end.
  Tween& KeepWhenDone();
  Tween& OnUpdate(std::function<void()> call);
  Tween& OnComplete(std::function<void()> call);

  bool IsPlaying() const;
  bool IsAlive() const;
  // Stops it at the present value, or at the last one with `complete`.
  void Kill(bool complete = false);
  void Restart();

protected:
  friend class Sequence;
  std::shared_ptr<TweenNode> _node;
};

// Several tweens, one after another or at the same time.
class Sequence : public Tween {
public:
  using Tween::Tween;
  Sequence& Append(Tween tween);
  Sequence& Join(Tween tween);  // starts together with the one that was appended last
  Sequence& Insert(double atSeconds, Tween tween);
  Sequence& AppendInterval(double seconds);
  Sequence& AppendCallback(std::function<void()> call);
};
Sequence NewSequence(SceneObject& owner);

// `set` receives the share of the way, from 0 to 1, after the ease was applied.
Tween NewTween(SceneObject& owner, double seconds, std::function<void(float)> set,
               std::function<void()> begin = {});

template <class T>
Tween TweenValue(SceneObject& owner, T from, T to, double seconds, std::function<void(T)> set) {
  return NewTween(owner, seconds, [=](float t) { set(Lerp(from, to, t)); });
}
// Starts from the value that `get` returns when the tween begins, after its delay.
template <class T, class Get, class Set>
Tween TweenTo(SceneObject& owner, Get get, Set set, T to, double seconds) {
  auto from = std::make_shared<T>();
  return NewTween(
      owner, seconds, [=](float t) { set(Lerp(*from, to, t)); }, [=] { *from = get(); });
}

Tween MoveTo(SceneObject& object, Vec3 position, double seconds);
Tween MoveLocalTo(SceneObject& object, Vec3 position, double seconds);
Tween ScaleTo(SceneObject& object, Vec3 scale, double seconds);
// In degrees. More than 180 degrees rotate the long way.
Tween TurnLocalTo(SceneObject& object, Vec3 degrees, double seconds);
Tween DelayedCall(SceneObject& owner, double seconds, std::function<void()> call);

// Swings around its place, less and less, `vibrato` times per second. With an elasticity of 1, it swings
// equally far to both sides. The ease applies to each swing. `set` receives the distance from the middle.
Tween Punch(SceneObject& owner, Vec3 by, double seconds, int vibrato, float elasticity,
            std::function<void(Vec3)> set);
Tween PunchScale(SceneObject& object, Vec3 by, double seconds, int vibrato = 10, float elasticity = 1);
// Trembles in random directions, `vibrato` times per second.
Tween Shake(SceneObject& owner, Vec3 strength, double seconds, int vibrato, bool fadeOut,
            std::function<void(Vec3)> set);
Tween ShakePosition(SceneObject& object, Vec3 strength, double seconds, int vibrato = 10,
                    bool fadeOut = true);

}  // namespace Skelder
