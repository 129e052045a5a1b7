#include "core/LoadProgress.h"

#include <algorithm>

namespace Skelder {

LoadProgressMap::LoadProgressMap(const std::vector<Item>& items) {
  for (const Item& item : items) AddLoadProgress(item);
}

void LoadProgressMap::AddLoadProgress(Item item) {
  std::string name = item->LoadName();
  _loadings[name] = std::move(item);
}

float LoadProgressMap::LoadProgress() const {
  if (_loadings.empty()) return 0;
  float sum = 0;
  for (const auto& [name, item] : _loadings) sum += item->LoadProgress();
  return sum / static_cast<float>(_loadings.size());
}

TaskBarrier::TaskBarrier(const std::vector<std::string>& tasks,
                         std::vector<std::function<void()>> completions)
    : _completionArray(std::move(completions)) {
  for (const std::string& name : tasks) AddTask(name);
}

void TaskBarrier::TaskDone(const std::string& name) {
  if (!HasTask(name)) return;
  _taskFinished[name] = true;
  if (_executeAutomatically) CheckAllTasksCompleted();
}

bool TaskBarrier::CompletedTasks() const {
  return std::ranges::all_of(_taskFinished, [](const auto& task) { return task.second; });
}

void TaskBarrier::CheckAllTasksCompleted() {
  if (!CompletedTasks()) return;
  // Copy them: a completion can add others, which are called the next time
  auto completions = _completionArray;
  for (const auto& completion : completions) completion();
  if (_destroyCompletion)
    _completionArray.erase(_completionArray.begin(),
                           _completionArray.begin() +
                               static_cast<ptrdiff_t>(std::min(completions.size(), _completionArray.size())));
}

}  // namespace Skelder
