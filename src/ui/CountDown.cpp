#include "ui/CountDown.h"

#include <algorithm>

#include "engine/Numbers.h"

namespace Skelder {

Routine CountDown(const Clock& time, int32_t seconds, std::function<void(int32_t)> show) {
  const double end = time.RealSeconds() + seconds;
  while (seconds >= 0) {
    show(seconds);
    co_await Seconds(1);  // ends with a frame, so it can take longer
    const int32_t left = RoundUp(static_cast<float>(end - time.RealSeconds()));
    seconds = std::min(seconds - 1, std::max(0, left));
  }
}

}  // namespace Skelder
