#pragma once

#include <functional>
#include <utility>

#include "engine/Ref.h"

namespace Skelder {

// Keeps a lock or a protection in place until it is destroyed.
class [[nodiscard]] Hold {
public:
  Hold() = default;
  template <class T, class Release>
  Hold(T& owner, Release release)
      : _release([owner = Ref<T>(&owner), release = std::move(release)] {
          if (T* target = owner.Get()) release(*target);
        }) {}
  Hold(Hold&& other) noexcept : _release(std::exchange(other._release, nullptr)) {}
  Hold& operator=(Hold&& other) noexcept {
    if (this != &other) {
      Release();
      _release = std::exchange(other._release, nullptr);
    }
    return *this;
  }
  ~Hold() { Release(); }

  void Release() {
    if (auto release = std::exchange(_release, nullptr)) release();
  }
  explicit operator bool() const { return _release != nullptr; }

private:
  std::function<void()> _release;
};

}  // namespace Skelder
