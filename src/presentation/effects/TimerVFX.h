#pragma once

#include <vector>

#include "engine/Curve.h"
#include "engine/Template.h"
#include "presentation/effects/FloatEvent.h"

namespace Skelder {

// Sends the curve's value at the timer's progress; with IsNormalized off, multiplied by the duration.
struct TimeredVFX {
  bool IsNormalized = true;
  Curve Over{{{-1, -1}, {0, 0}, {1, 1}, {2, 2}}};  // straight: curves are level at their ends
  FloatEvent OnTimeUpdate;
  static constexpr auto Fields =
      FieldList(Field("IsNormalized", &TimeredVFX::IsNormalized), Field("Curve", &TimeredVFX::Over),
                Field("OnTimeUpdate", &TimeredVFX::OnTimeUpdate));
};

// Counts seconds for things that change with them. With a Delay it waits until ForceStart, and counts from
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
