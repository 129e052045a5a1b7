/*
 * Counts frame time and passes curve values on until Duration is over. The share includes Delay:
 * with 1 and 4, ForceStart begins at 0.25.
 */
#include "presentation/effects/TimerVFX.h"

#include "engine/World.h"

namespace Skelder {

void TimerVFX::OnFrame() {
  if (_timer < Delay) return;
  _timer += GetWorld().Time.FrameSeconds;
  if (_timer > Duration) {
    if (DisableOnTimeOver) SetEnabled(false);
    return OnTimeOver();
  }
  const float share = Duration > 0 ? _timer / Duration : 1;
  for (const TimeredVFX& told : Timered)
    told.OnTimeUpdate(told.Over.At(share) * (told.IsNormalized ? 1 : Duration));
}

}  // namespace Skelder
