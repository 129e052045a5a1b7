#pragma once

#include <functional>
#include <utility>

#include "engine/Tween.h"

namespace Skelder {

// Makes an object flash after a hit. `set` receives the brightness. Call Tween::Restart for further hits.
inline Tween Flash(SceneObject& owner, std::function<void(float)> set) {
  constexpr float brightest = 0.8f;
  return NewSequence(owner)
      .Append(TweenValue<float>(owner, 0, brightest, 0.03, set).SetEase(Ease::OutSine))
      .Append(TweenValue<float>(owner, brightest, 0, 0.27, set).SetEase(Ease::InSine))
      .KeepWhenDone();
}

}  // namespace Skelder
