#include "engine/MainThreadDispatcher.h"

#include <string>

#include "engine/Log.h"

namespace Skelder {

void MainThreadDispatcher::Dispatch(std::function<void()> action) {
  std::lock_guard guard(_lock);
  _actions.push_back(std::move(action));
}

void MainThreadDispatcher::Run() {
  {
    std::lock_guard guard(_lock);
    std::swap(_actions, _actionsCopy);
  }
  for (auto& action : _actionsCopy) {
    try {
      if (action) action();
    } catch (const std::exception& exception) {
      LogError(std::string("Exception occurred on dispatcher list: ") + exception.what());
    }
  }
  _actionsCopy.clear();
}

}  // namespace Skelder
