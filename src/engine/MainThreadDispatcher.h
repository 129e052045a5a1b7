#pragma once

#include <functional>
#include <mutex>
#include <vector>

namespace Skelder {

// Actions handed over by any thread and run by the world's own, once a frame, in the order of dispatch.
class MainThreadDispatcher {
public:
  void Dispatch(std::function<void()> action);
  // Runs what has been dispatched so far; an action that dispatches runs the new one next time.
  void Run();

private:
  std::mutex _lock;
  std::vector<std::function<void()>> _actions;
  std::vector<std::function<void()>> _actionsCopy;
};

}  // namespace Skelder
