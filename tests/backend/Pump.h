#pragma once

#include <chrono>
#include <functional>
#include <thread>

#include "engine/MainThreadDispatcher.h"

namespace Skelder {

// Runs the main thread's part until `done` returns true. Returns false if that takes too long.
inline bool PumpUntil(MainThreadDispatcher& dispatcher, const std::function<bool()>& done,
                      double seconds = 20) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
  while (!done()) {
    if (std::chrono::steady_clock::now() > end) return false;
    dispatcher.Run();
    std::this_thread::sleep_for(std::chrono::microseconds(200));
  }
  return true;
}

}  // namespace Skelder
