#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <type_traits>
#include <utility>

#include "engine/MainThreadDispatcher.h"

// For objects outside scenes that pass callbacks to others. Scene objects have Ref and their own routines
// instead.
namespace Skelder {

// Ties callbacks to their owner. After the owner's destruction, a function that Bind has returned does
// nothing and returns a default value.
//   class Client { ...
//     void Ask() { _queue.Request(..., _lifetime.Bind([this](auto& answer) {...})); }
//     Lifetime _lifetime; };
class Lifetime {
public:
  Lifetime() = default;
  Lifetime(const Lifetime&) = delete;

  template <class F>
  auto Bind(F call) const {
    return [alive = std::weak_ptr(_alive), call = std::move(call)](auto&&... args) mutable {
      using Result = std::invoke_result_t<F&, decltype(args)...>;
      if (alive.expired()) return Result();
      return call(std::forward<decltype(args)>(args)...);
    };
  }

private:
  std::shared_ptr<bool> _alive = std::make_shared<bool>();
};

// Passes events from other threads to the main thread, until its owner is destroyed.
class Mailbox {
public:
  explicit Mailbox(MainThreadDispatcher& dispatcher) : _box(std::make_shared<Box>(dispatcher)) {}
  ~Mailbox();
  Mailbox(const Mailbox&) = delete;

private:
  struct Box {
    explicit Box(MainThreadDispatcher& dispatcher) : Dispatcher(&dispatcher) {}
    std::mutex Lock;
    MainThreadDispatcher* Dispatcher;  // null after the owner's destruction
  };

public:
  // The other thread keeps this object, which can live longer than the mailbox.
  class Address {
  public:
    void Post(std::function<void()> event) const;
    // For the main thread only: true if the owner still exists.
    bool IsOpen() const { return _box->Dispatcher != nullptr; }

  private:
    friend class Mailbox;
    explicit Address(std::shared_ptr<Box> box) : _box(std::move(box)) {}
    std::shared_ptr<Box> _box;
  };
  Address GetAddress() const { return Address(_box); }
  void Post(std::function<void()> event) const { GetAddress().Post(std::move(event)); }

private:
  std::shared_ptr<Box> _box;
};

}  // namespace Skelder
