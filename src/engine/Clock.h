#pragma once

#include <cstdint>

namespace Skelder {

// Where a world's clocks take real time from.
class ITimeSource {
public:
  virtual ~ITimeSource() = default;
  // Seconds that only rise, from any start.
  virtual double MonotonicSeconds() = 0;
  virtual int64_t UtcMilliseconds() = 0;
};

class SystemTimeSource final : public ITimeSource {
public:
  double MonotonicSeconds() override;
  int64_t UtcMilliseconds() override;
};

// Time that a test sets by hand.
class ManualTimeSource final : public ITimeSource {
public:
  double MonotonicSeconds() override { return Seconds; }
  int64_t UtcMilliseconds() override { return Utc + static_cast<int64_t>(Seconds * 1000); }
  double Seconds = 0;
  int64_t Utc = 1'700'000'000'000;
};

// All the times of a world.
class Clock {
public:
  static constexpr double FixedStepSeconds = 1.0 / 60;

  explicit Clock(ITimeSource& source) : _source(source) {}

  // Game time: seconds of frames since the world began, under TimeScale. Stands still within a frame.
  double GameSeconds = 0;
  float FrameSeconds = 0;          // of the current frame, under TimeScale
  float UnscaledFrameSeconds = 0;  // of the current frame
  float TimeScale = 1;
  uint64_t FixedSteps = 0;  // since the world began
  double LateSeconds = 0;   // by which the current fixed step runs after its time
  uint64_t Frames = 0;

  double RealSeconds() const { return _source.MonotonicSeconds(); }
  int64_t UtcMilliseconds() const { return _source.UtcMilliseconds(); }

  // The clock that a match server and its clients share; on a client an estimate, kept by the network layer.
  double NetworkSeconds() const { return RealSeconds() + NetworkOffset; }
  double NetworkOffset = 0;

private:
  ITimeSource& _source;
};

}  // namespace Skelder
