#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/Template.h"

// The tasks for which a loading screen waits, and their progress.
namespace Skelder {

class ILoadProgress {
public:
  virtual ~ILoadProgress() = default;
  virtual std::string LoadName() const = 0;
  virtual float LoadProgress() const = 0;  // from 0 to 1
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

// The progress of loading a scene.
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

// Several named items. Their average is the progress of the whole.
class LoadProgressMap final : public ILoadProgress {
public:
  using Item = std::shared_ptr<const ILoadProgress>;
  explicit LoadProgressMap(const std::vector<Item>& items = {});
  // Replaces an item with the same name.
  void AddLoadProgress(Item item);
  std::string LoadName() const override { return "LoadProgressMap"; }
  float LoadProgress() const override;

private:
  std::map<std::string, Item> _loadings;
};

// Named tasks, and functions to call when all of them are done.
class TaskBarrier {
public:
  explicit TaskBarrier(const std::vector<std::string>& tasks = {},
                       std::vector<std::function<void()>> completions = {});

  // A task that was done must be done again
  void AddTask(const std::string& name) { _taskFinished[name] = false; }
  bool HasTask(const std::string& name) const { return _taskFinished.contains(name); }
  bool IsOpen(const std::string& name) const { return HasTask(name) && !_taskFinished.at(name); }
  // Ignores names that weren't added.
  void TaskDone(const std::string& name);
  bool CompletedTasks() const;

  void AddCompletion(std::function<void()> completion) { _completionArray.push_back(std::move(completion)); }
  void ClearCompletionCallbacks() { _completionArray.clear(); }
  // Completions are called once, instead of every time that all tasks are done.
  void DestroyCompletionAfterExecution() { _destroyCompletion = true; }
  // From now on, completions are only called by CheckAllTasksCompleted.
  void ExecuteCompletionManually() { _executeAutomatically = false; }
  void CheckAllTasksCompleted();

private:
  std::vector<std::function<void()>> _completionArray;
  std::map<std::string, bool> _taskFinished;
  bool _destroyCompletion = false;
  bool _executeAutomatically = true;
};

// What the start of the app has in common with its loading screen.
struct InitializationProgress {
  InitializationProgress() { TaskBarrier.DestroyCompletionAfterExecution(); }
  Skelder::TaskBarrier TaskBarrier;
  std::shared_ptr<LoadProgressMap> ProgressMap = std::make_shared<LoadProgressMap>();
};

}  // namespace Skelder
