#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/Log.h"

namespace Skelder {

// Keeps a handler connected to a Signal; dropping it disconnects. Safe to outlive the signal.
class Connection {
public:
  Connection() = default;
  explicit Connection(std::weak_ptr<bool> alive) : _alive(std::move(alive)) {}
  Connection(Connection&& other) noexcept : _alive(std::exchange(other._alive, {})) {}
  Connection& operator=(Connection&& other) noexcept {
    if (this != &other) {
      Disconnect();
      _alive = std::exchange(other._alive, {});
    }
    return *this;
  }
  ~Connection() { Disconnect(); }

  void Disconnect() {
    if (auto alive = _alive.lock()) *alive = false;
    _alive.reset();
  }
  bool IsConnected() const {
    auto alive = _alive.lock();
    return alive && *alive;
  }

private:
  std::weak_ptr<bool> _alive;
};

// Calls its handlers in the order of connection. Handlers may connect, disconnect and destroy the signal
// while it is raised: one connected meanwhile hears the next call, one disconnected is not called any more.
// When a handler throws, the error is logged and the rest still hear the call.
template <class... Args>
class Signal {
public:
  using Handler = std::function<void(Args...)>;

  [[nodiscard]] Connection Connect(Handler handler) {
    auto alive = std::make_shared<bool>(true);
    Add(std::move(handler), alive);
    return Connection(alive);
  }
  // For a handler that lives as long as the signal itself.
  void ConnectForever(Handler handler) { Add(std::move(handler), std::make_shared<bool>(true)); }

  void operator()(Args... args) const {
    if (_slots->empty()) return;
    auto slots = _slots;
    for (const Slot& slot : *slots) {
      if (*slot.Alive) Guarded([&] { slot.Call(args...); });
    }
  }

  bool HasHandlers() const {
    for (const Slot& slot : *_slots)
      if (*slot.Alive) return true;
    return false;
  }
  void Clear() {
    for (const Slot& slot : *_slots) *slot.Alive = false;
    _slots = std::make_shared<Slots>();
  }

private:
  struct Slot {
    Handler Call;
    std::shared_ptr<bool> Alive;
  };
  using Slots = std::vector<Slot>;

  void Add(Handler handler, std::shared_ptr<bool> alive) {
    // A new list: a call that is running walks the old one.
    auto slots = std::make_shared<Slots>();
    for (const Slot& slot : *_slots)
      if (*slot.Alive) slots->push_back(slot);
    slots->push_back({std::move(handler), std::move(alive)});
    _slots = std::move(slots);
  }

  std::shared_ptr<Slots> _slots = std::make_shared<Slots>();
};

}  // namespace Skelder
