#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/Log.h"

namespace Skelder {

// Keeps a handler connected to a signal until it is destroyed. It can live longer than the signal.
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

// Calls its handlers in the order in which they were connected. Handlers can connect and disconnect others
// and destroy the signal while they run. New handlers are called the next time, and disconnected ones not any
// more. If a handler throws, this is logged and the others are still called.
template <class... Args>
class Signal {
public:
  using Handler = std::function<void(Args...)>;

  [[nodiscard]] Connection Connect(Handler handler) {
    auto alive = std::make_shared<bool>(true);
    Add(std::move(handler), alive);
    return Connection(alive);
  }
  // For handlers that live as long as the signal.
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
    // Create a new list, because a running call still uses the old one.
    auto slots = std::make_shared<Slots>();
    for (const Slot& slot : *_slots)
      if (*slot.Alive) slots->push_back(slot);
    slots->push_back({std::move(handler), std::move(alive)});
    _slots = std::move(slots);
  }

  std::shared_ptr<Slots> _slots = std::make_shared<Slots>();
};

}  // namespace Skelder
