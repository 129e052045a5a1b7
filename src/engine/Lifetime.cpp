#include "engine/Lifetime.h"

namespace Skelder {

Mailbox::~Mailbox() {
  std::lock_guard guard(_box->Lock);
  _box->Dispatcher = nullptr;
}

void Mailbox::Address::Post(std::function<void()> event) const {
  std::lock_guard guard(_box->Lock);
  if (!_box->Dispatcher) return;
  _box->Dispatcher->Dispatch([box = _box, event = std::move(event)] {
    if (box->Dispatcher) event();  // only the main thread changes this
  });
}

}  // namespace Skelder
