/*
 * Counts down against a fixed end on the real clock, so that late frames don't add up.
 */
#include "ui/CountDown.h"

#include <algorithm>

#include "engine/Numbers.h"

namespace Skelder {

Routine CountDown(const Clock& time, float seconds, std::function<void(int32_t)> show) {
  const double end = time.RealSeconds() + seconds;
  for (int32_t shown = RoundUp(seconds); shown >= 0;) {
    show(shown);
    // From 2.5 seconds, 3 is shown for only 0.5 seconds.
    const double untilNext = end - time.RealSeconds() - (shown - 1);
    co_await Seconds(std::min(1., untilNext));  // ends with a frame, so it can take longer
    const int32_t left = RoundUp(static_cast<float>(end - time.RealSeconds()));
    // At least one less each time, so no number repeats. About a second after 0, -1 ends the loop.
    shown = std::min(shown - 1, std::max(0, left));
  }
}

}  // namespace Skelder
