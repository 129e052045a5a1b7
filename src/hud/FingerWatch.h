#pragma once

#include <algorithm>

#include "engine/World.h"
#include "engine/view/Window.h"

namespace Skelder {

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
