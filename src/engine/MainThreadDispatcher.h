#pragma once

#include <functional>
#include <mutex>
#include <vector>

namespace Skelder {

// Runs functions on the world's thread that other threads have passed to it, once in each frame and in order.
class MainThreadDispatcher {
public:
  void Dispatch(std::function<void()> action);
  // Runs the functions that are waiting now. Those that they add wait for the next call.
  void Run();

private:
  std::mutex _lock;
  std::vector<std::function<void()>> _actions;
  std::vector<std::function<void()>> _actionsCopy;
};

}  // namespace Skelder
