#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/Template.h"

// The tasks that a loading screen waits for, and how far they are.
namespace Skelder {

class ILoadProgress {
public:
  virtual ~ILoadProgress() = default;
  virtual std::string LoadName() const = 0;
  virtual float LoadProgress() const = 0;  // 0 to 1
};

class ZeroLoadProgress final : public ILoadProgress {
public:
  explicit ZeroLoadProgress(std::string loadName) : _loadName(std::move(loadName)) {}
  std::string LoadName() const override { return _loadName; }
  float LoadProgress() const override { return 0; }

private:
  std::string _loadName;
};

class CompletedLoadProgress final : public ILoadProgress {
public:
  explicit CompletedLoadProgress(std::string loadName) : _loadName(std::move(loadName)) {}
  std::string LoadName() const override { return _loadName; }
  float LoadProgress() const override { return 1; }

private:
  std::string _loadName;
};

// A scene on its way in.
class AsyncOperationProgress final : public ILoadProgress {
public:
  using Operation = std::shared_ptr<const TemplateLibrary::SceneLoading>;
  AsyncOperationProgress(std::string asyncTaskName, Operation op)
      : _asyncTaskName(std::move(asyncTaskName)), _op(std::move(op)) {}
  std::string LoadName() const override { return _asyncTaskName; }
  float LoadProgress() const override { return _op->Progress; }

private:
  std::string _asyncTaskName;
  Operation _op;
};

// Items by name; its own progress is their mean.
class LoadProgressMap final : public ILoadProgress {
public:
  using Item = std::shared_ptr<const ILoadProgress>;
  explicit LoadProgressMap(const std::vector<Item>& items = {});
  // Takes the place of an item of the same name.
  void AddLoadProgress(Item item);
  std::string LoadName() const override { return "LoadProgressMap"; }
  float LoadProgress() const override;

private:
  std::map<std::string, Item> _loadings;
};

// Named tasks, and what to do when all are done.
class TaskBarrier {
public:
  explicit TaskBarrier(const std::vector<std::string>& tasks = {},
                       std::vector<std::function<void()>> completions = {});

  void AddTask(const std::string& name) { _taskFinished[name] = false; }  // one that was done is open again
  bool HasTask(const std::string& name) const { return _taskFinished.contains(name); }
  bool IsOpen(const std::string& name) const { return HasTask(name) && !_taskFinished.at(name); }
  // A name that was never added is ignored.
  void TaskDone(const std::string& name);
  bool CompletedTasks() const;

  void AddCompletion(std::function<void()> completion) { _completionArray.push_back(std::move(completion)); }
  void ClearCompletionCallbacks() { _completionArray.clear(); }
  // They run once instead of each time that all tasks are done.
  void DestroyCompletionAfterExecution() { _destroyCompletion = true; }
  // From now on only CheckAllTasksCompleted runs them.
  void ExecuteCompletionManually() { _executeAutomatically = false; }
  void CheckAllTasksCompleted();

private:
  std::vector<std::function<void()>> _completionArray;
  std::map<std::string, bool> _taskFinished;
  bool _destroyCompletion = false;
  bool _executeAutomatically = true;
};

// The app's start-up.
struct InitializationProgress {
  InitializationProgress() { TaskBarrier.DestroyCompletionAfterExecution(); }
  Skelder::TaskBarrier TaskBarrier;
  std::shared_ptr<LoadProgressMap> ProgressMap = std::make_shared<LoadProgressMap>();
};

}  // namespace Skelder
