#pragma once

#include <vector>

#include "engine/Curve.h"
#include "engine/Template.h"
#include "presentation/effects/FloatEvent.h"

namespace Skelder {

// Passes on the value of a curve at the timer's progress. If IsNormalized is off, the value is multiplied by
// the duration.
struct TimeredVFX {
  bool IsNormalized = true;
  // A straight line; the outer points are needed because curves are flat at their ends
  Curve Over{{{-1, -1}, {0, 0}, {1, 1}, {2, 2}}};
  FloatEvent OnTimeUpdate;
  static constexpr auto Fields =
      FieldList(Field("IsNormalized", &TimeredVFX::IsNormalized), Field("Curve", &TimeredVFX::Over),
                Field("OnTimeUpdate", &TimeredVFX::OnTimeUpdate));
};

// Counts seconds for other components. With a Delay, it waits until ForceStart is called, and counts from
// there.
class TimerVFX final : public Component, public IFrameObserver {
public:
  bool DisableOnTimeOver = true;
  float Delay = 0, Duration = 1;
  BoundAction OnTimeOver;
  std::vector<TimeredVFX> Timered;
  static constexpr auto Fields =
      FieldList(Field("DisableOnTimeOver", &TimerVFX::DisableOnTimeOver), Field("Delay", &TimerVFX::Delay),
                Field("Duration", &TimerVFX::Duration), Field("OnTimeOver", &TimerVFX::OnTimeOver),
                Field("TimeredVFX", &TimerVFX::Timered));

  void ForceStart() { _timer = Delay; }
  void ResetTimer() { _timer = 0; }
  void OnFrame() override;

private:
  float _timer = 0;
};

}  // namespace Skelder
