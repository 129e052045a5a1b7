#include "engine/Routine.h"

#include <algorithm>

#include "engine/Log.h"

namespace Skelder {

RoutineTask::~RoutineTask() {
  while (!Stack.empty()) {
    auto handle = Stack.back();
    Stack.pop_back();
    handle.destroy();
  }
}

std::coroutine_handle<> Routine::promise_type::FinalAwaiter::await_suspend(
    std::coroutine_handle<promise_type> finished) noexcept {
  RoutineTask* task = finished.promise().Task;
  task->Stack.pop_back();
  finished.destroy();
  if (task->Stack.empty()) return std::noop_coroutine();
  return task->Stack.back();
}

std::coroutine_handle<> Routine::JoinAwaiter::await_suspend(std::coroutine_handle<promise_type> outer) {
  Task = outer.promise().Task;
  Inner.promise().Task = Task;
  Task->Stack.push_back(Inner);
  return Inner;
}

void Routine::JoinAwaiter::await_resume() {
  if (Task->Failure) std::rethrow_exception(std::exchange(Task->Failure, nullptr));
}

void RoutineDetail::WaitAwaiter::await_suspend(std::coroutine_handle<Routine::promise_type> handle) {
  RoutineTask* task = handle.promise().Task;
  task->Waits = Kind;
  task->Due = Seconds;
  task->Condition = std::move(Condition);
}

void RoutineHandle::Stop() {
  if (auto task = _task.lock()) task->Stopped = true;
}

bool RoutineHandle::IsRunning() const {
  auto task = _task.lock();
  return task && !task->Stopped && !task->Stack.empty() && (!task->HasOwner || task->Owner);
}

RoutineHandle RoutineScheduler::Start(Routine routine, Object* owner) {
  auto task = std::make_shared<RoutineTask>();
  task->Owner = owner;
  task->HasOwner = owner != nullptr;
  auto handle = std::exchange(routine._handle, nullptr);
  handle.promise().Task = task.get();
  task->Stack.push_back(handle);
  _tasks.push_back(task);
  Resume(*task);
  return RoutineHandle(task);
}

void RoutineScheduler::Resume(RoutineTask& task) {
  task.Waits = RoutineTask::Wait::None;
  task.Running = true;
  task.Stack.back().resume();
  task.Running = false;
  task.Since = task.Waits == RoutineTask::Wait::FixedStep ? _time.FixedSteps : _time.Frames;
  // A wait in seconds begins now.
  if (task.Waits == RoutineTask::Wait::Seconds) task.Due += _time.GameSeconds;
  if (task.Failure && task.Stack.empty()) {
    Guarded([&] { std::rethrow_exception(std::exchange(task.Failure, nullptr)); });
  }
}

// A wait never ends in the same frame or step in which it began, except a wait for the end of the frame.
bool RoutineScheduler::IsDue(const RoutineTask& task, RoutineTask::Wait pass) const {
  using enum RoutineTask::Wait;
  if (pass == EndOfFrame) return task.Waits == EndOfFrame;
  if (pass == FixedStep) return task.Waits == FixedStep && task.Since < _time.FixedSteps;
  if (task.Since == _time.Frames) return false;
  if (task.Waits == Seconds) return task.Due <= _time.GameSeconds;
  if (task.Waits != Until) return task.Waits == Frame;
  bool isMet = true;  // if the condition throws, the wait ends
  Guarded([&] { isMet = task.Condition(); });
  return isMet;
}

void RoutineScheduler::Run(RoutineTask::Wait pass) {
  _depth++;
  // Routines that are started meanwhile have already run once, so skip them.
  size_t count = _tasks.size();
  for (size_t i = 0; i < count; i++) {
    std::shared_ptr<RoutineTask> task = _tasks[i];
    if (task->Running || task->Stack.empty()) continue;
    if (task->HasOwner && !task->Owner) task->Stopped = true;
    if (!task->Stopped && IsDue(*task, pass)) Resume(*task);
  }
  if (--_depth > 0) return;
  auto ended = std::stable_partition(_tasks.begin(), _tasks.end(), [](const auto& task) {
    bool ownerGone = task->HasOwner && !task->Owner;
    return task->Running || !(task->Stack.empty() || task->Stopped || ownerGone);
  });
  // Remove them from the list first, because destroying a routine can start others.
  std::vector<std::shared_ptr<RoutineTask>> gone(std::make_move_iterator(ended),
                                                 std::make_move_iterator(_tasks.end()));
  _tasks.erase(ended, _tasks.end());
}

void RoutineScheduler::StopAll() {
  for (const auto& task : _tasks) task->Stopped = true;
}

}  // namespace Skelder
