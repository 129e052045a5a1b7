#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "engine/Clock.h"
#include "engine/Ref.h"

// Functions that take several frames:
//
//   Routine Respawn(Ref<PlayerController> player) {
//     co_await Seconds(5);
//     if (!player) co_return;   // after each wait, check that what you need still exists
//     ...
//   }
//   component.StartRoutine(Respawn(this));
//
// A routine runs at once until its first wait, and ends when its owner is destroyed. Pass everything that it
// needs as parameters, because the captures of a lambda are gone after the first wait.
namespace Skelder {

class RoutineScheduler;

// A running routine, with the routines for which it waits.
struct RoutineTask {
  enum class Wait { None, Seconds, Frame, EndOfFrame, FixedStep, Until };

  std::vector<std::coroutine_handle<>> Stack;  // the innermost one is the last
  Wait Waits = Wait::None;
  uint64_t Since = 0;  // the frame or fixed step in which the wait began
  double Due = 0;
  std::function<bool()> Condition;
  Ref<Object> Owner;
  bool HasOwner = false;
  bool Stopped = false;
  bool Running = false;
  std::exception_ptr Failure;

  ~RoutineTask();
};

class [[nodiscard]] Routine {
public:
  struct promise_type {
    RoutineTask* Task = nullptr;

    Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    struct FinalAwaiter {
      bool await_ready() noexcept { return false; }
      std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> finished) noexcept;
      void await_resume() noexcept {}
    };
    FinalAwaiter final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { Task->Failure = std::current_exception(); }
  };

  Routine(Routine&& other) noexcept : _handle(std::exchange(other._handle, nullptr)) {}
  ~Routine() {
    if (_handle) _handle.destroy();
  }

  // Waits for another routine, which runs as part of this one.
  struct JoinAwaiter {
    std::coroutine_handle<promise_type> Inner;
    RoutineTask* Task = nullptr;
    bool await_ready() noexcept { return false; }
    std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> outer);
    void await_resume();
  };
  JoinAwaiter operator co_await() && { return {std::exchange(_handle, nullptr)}; }

private:
  friend class RoutineScheduler;
  explicit Routine(std::coroutine_handle<promise_type> handle) : _handle(handle) {}
  std::coroutine_handle<promise_type> _handle;
};

namespace RoutineDetail {
struct WaitAwaiter {
  RoutineTask::Wait Kind;
  double Seconds = 0;
  std::function<bool()> Condition;
  bool await_ready() const noexcept { return false; }
  void await_suspend(std::coroutine_handle<Routine::promise_type> handle);
  void await_resume() const noexcept {}
};
}  // namespace RoutineDetail

// Waits for seconds of game time. 0 or less waits for the next frame.
inline auto Seconds(double seconds) {
  return RoutineDetail::WaitAwaiter{RoutineTask::Wait::Seconds, seconds, {}};
}
inline auto NextFrame() {
  return RoutineDetail::WaitAwaiter{RoutineTask::Wait::Frame, 0, {}};
}
inline auto EndOfFrame() {
  return RoutineDetail::WaitAwaiter{RoutineTask::Wait::EndOfFrame, 0, {}};
}
inline auto NextFixedStep() {
  return RoutineDetail::WaitAwaiter{RoutineTask::Wait::FixedStep, 0, {}};
}
// Checks the condition once in each frame, from the next one on. The condition must be a variable: GCC 12
// destroys a closure twice if it is created inside a co_await.
template <class Condition>
auto Until(Condition& condition) {
  return RoutineDetail::WaitAwaiter{RoutineTask::Wait::Until, 0, condition};
}

// A result that arrives later. One side keeps a copy and sets it, and a routine waits for it.
//   Answer<Reply> answer = client.Ask(...);
//   Reply reply = co_await answer;
template <class T>
class Answer {
public:
  void Set(T value) const {
    if (!_state->has_value()) *_state = std::move(value);
  }
  bool IsSet() const { return _state->has_value(); }
  const T& Value() const { return **_state; }

  auto operator co_await() const {
    struct Awaiter : RoutineDetail::WaitAwaiter {
      std::shared_ptr<std::optional<T>> State;
      bool await_ready() const noexcept { return State->has_value(); }
      T await_resume() const { return **State; }
    };
    auto state = _state;
    return Awaiter{{RoutineTask::Wait::Until, 0, [state] { return state->has_value(); }}, state};
  }

private:
  std::shared_ptr<std::optional<T>> _state = std::make_shared<std::optional<T>>();
};

// Refers to a running routine, to stop it or to check whether it is still running.
class RoutineHandle {
public:
  RoutineHandle() = default;
  explicit RoutineHandle(std::weak_ptr<RoutineTask> task) : _task(std::move(task)) {}
  void Stop();
  bool IsRunning() const;

private:
  std::weak_ptr<RoutineTask> _task;
};

class RoutineScheduler {
public:
  explicit RoutineScheduler(const Clock& time) : _time(time) {}
  // A routine without an owner ends with the world.
  RoutineHandle Start(Routine routine, Object* owner);
  // Continues the routines that wait for `pass`, in the order in which they were started.
  void Run(RoutineTask::Wait pass);
  void StopAll();
  size_t Count() const { return _tasks.size(); }

private:
  void Resume(RoutineTask& task);
  bool IsDue(const RoutineTask& task, RoutineTask::Wait pass) const;

  const Clock& _time;
  std::vector<std::shared_ptr<RoutineTask>> _tasks;
  int _depth = 0;
};

}  // namespace Skelder
