#pragma once

#include <cstdint>
#include <functional>

#include "engine/Routine.h"

namespace Skelder {

// Shows each second that is left, rounded up, and 0 at the end. On a slow computer, it skips some, because
// what it counts down to doesn't wait.
Routine CountDown(const Clock& time, float seconds, std::function<void(int32_t)> show);

}  // namespace Skelder
