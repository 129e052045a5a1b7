#pragma once

#include <cstdint>
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>

namespace Skelder {

constexpr std::string_view WithoutNamespace(std::string_view type) {
  size_t colon = type.rfind("::");
  return colon == std::string_view::npos || type.find('<') < colon ? type : type.substr(colon + 2);
}
// Returns the name of a type as in the code, without its namespace.
template <class T>
constexpr std::string_view TypeName() {
  std::string_view text = __PRETTY_FUNCTION__;
  text = text.substr(text.find("T = ") + 4);
  return WithoutNamespace(text.substr(0, text.find_first_of(";]")));
}
// The same for an object's actual type: TypeName(typeid(object)).
std::string TypeName(const std::type_info& type);

// Identifies a type at run time.
using TypeKey = const void*;
template <class T>
inline constexpr char TypeKeyOf = 0;

// The base class of everything to which a Ref can point. The world destroys an object once. Its memory is
// freed at the end of the step.
class Object {
public:
  Object() : _life(new Life) {}
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;
  virtual ~Object() {
    _life->Alive = false;
    Life::Release(_life);
  }
  bool IsAlive() const { return _life->Alive; }

private:
  template <class T>
  friend class Ref;
  friend class World;
  struct Life {
    uint32_t References = 1;
    bool Alive = true;
    static void Release(Life* life) {
      if (life && --life->References == 0) delete life;
    }
  };
  Life* _life;
};

// Thrown when a destroyed object is used.
class MissingObject : public std::runtime_error {
public:
  using std::runtime_error::runtime_error;
};

// A reference to a scene object, a component or an interface of one. It becomes null when the object is
// destroyed. Must only be used on the world's thread.
template <class T>
class Ref {
public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : _target(target) {
    if (!target) return;
    if constexpr (std::is_base_of_v<Object, T>) {
      _life = static_cast<const Object*>(target)->_life;
    } else {
      _life = dynamic_cast<const Object*>(target)->_life;
    }
    _life->References++;
  }
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.Get())) {}
  Ref(const Ref& other) : _target(other._target), _life(other._life) {
    if (_life) _life->References++;
  }
  Ref(Ref&& other) noexcept
      : _target(std::exchange(other._target, nullptr)), _life(std::exchange(other._life, nullptr)) {}
  Ref& operator=(Ref other) noexcept {
    std::swap(_target, other._target);
    std::swap(_life, other._life);
    return *this;
  }
  ~Ref() { Object::Life::Release(_life); }

  // Returns the object, or null if it was destroyed. Don't store the pointer.
  T* Get() const { return _life && _life->Alive ? _target : nullptr; }
  explicit operator bool() const { return Get() != nullptr; }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (T* target = Get()) return *target;
    throw MissingObject(std::string(TypeName<T>()) + (_life ? " is gone" : " was never set"));
  }

  // Two references are equal if they refer to the same object. All that are null are equal.
  friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
  friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
  friend bool operator==(const Ref& a, std::nullptr_t) { return a.Get() == nullptr; }

  // Identifies the object even after its destruction, for keys of maps.
  const void* Identity() const { return _life; }

private:
  T* _target = nullptr;
  Object::Life* _life = nullptr;
};

struct RefHash {
  template <class T>
  size_t operator()(const Ref<T>& ref) const {
    return std::hash<const void*>()(ref.Identity());
  }
};
// Compares keys of maps. Destroyed objects stay different from each other.
struct RefIdentical {
  template <class T>
  bool operator()(const Ref<T>& a, const Ref<T>& b) const {
    return a.Identity() == b.Identity();
  }
};

}  // namespace Skelder
