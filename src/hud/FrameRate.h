#pragma once

#include <cstdint>
#include <utility>

namespace Skelder {

// Measures the frames per second, once a second, and their average.
class FrameRate {
public:
  // `now` is in real seconds.
  void OnFrame(double now) {
    const double before = std::exchange(_lastSample, now);
    const double passed = now - before;
    if (before == 0 || passed <= 0) return;
    _frames++;
    _accumulated += 1 / passed;
    _timeLeft -= passed;
    if (_timeLeft > 0) return;
    _sumOfReadings += _accumulated / _frames;
    _readings++;
    _accumulated = _frames = 0;
    _timeLeft = UpdateInterval;
  }
  float Average() const { return _readings ? static_cast<float>(_sumOfReadings / _readings) : 0; }

private:
  static constexpr double UpdateInterval = 1;
  double _lastSample = 0, _timeLeft = UpdateInterval, _accumulated = 0, _sumOfReadings = 0;
  int32_t _frames = 0, _readings = 0;
};

}  // namespace Skelder
