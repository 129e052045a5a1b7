#pragma once

#include <cstdint>
#include <functional>

namespace Skelder {

// Runs an action on every `ticksDelta`-th call of Step. The first run is on call number `ticksDelay` + 1.
class ActionScheduler {
public:
  ActionScheduler(int32_t ticksDelta, std::function<void()> action, int32_t ticksDelay = 0)
      : _action(std::move(action)), _ticksDelta(ticksDelta), _currentTick(ticksDelay) {}

  void Step() {
    if (_currentTick < 1) {
      if (_action) _action();
      _currentTick = _ticksDelta;
    }
    _currentTick--;
  }

private:
  std::function<void()> _action;
  int32_t _ticksDelta;
  int32_t _currentTick;
};

}  // namespace Skelder
