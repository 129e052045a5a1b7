#pragma once

#include <algorithm>

#include "engine/World.h"
#include "engine/view/Window.h"

namespace Skelder {

// True in the frame in which another window gets the keyboard and the mouse, or in which the window is
// minimised. All that the player held ends then, although the player has released nothing.
inline bool IsInputTakenAway(const WindowInput& input) {
  return std::ranges::any_of(input.Touches,
                             [](const Touch& touch) { return touch.Phase == TouchPhase::Cancelled; });
}

// Remembers whether a finger, and not only the mouse, has touched the screen since the game started.
class FingerWatch final : public IWorldService {
public:
  explicit FingerWatch(const IWindow& window) : _window(window) {}
  void BeforeFrame() override {
    _hasSeenFinger |= std::ranges::any_of(_window.Input().Touches,
                                          [](const Touch& touch) { return touch.Finger != Touch::Mouse; });
  }
  bool HasSeenFinger() const { return _hasSeenFinger; }

private:
  const IWindow& _window;
  bool _hasSeenFinger = false;
};

}  // namespace Skelder
