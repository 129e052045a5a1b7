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
// The name of a type as the code writes it, without its namespace.
template <class T>
constexpr std::string_view TypeName() {
  std::string_view text = __PRETTY_FUNCTION__;
  text = text.substr(text.find("T = ") + 4);
  return WithoutNamespace(text.substr(0, text.find_first_of(";]")));
}
// The same for what an object really is: TypeName(typeid(object)).
std::string TypeName(const std::type_info& type);

// A key for a type, usable at run time without its name.
using TypeKey = const void*;
template <class T>
inline constexpr char TypeKeyOf = 0;

// A Ref can point to these. An object dies once, at its destruction in the world; its memory is freed at the
// end of the step.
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

// Thrown when something is asked of an object that is gone.
class MissingObject : public std::runtime_error {
public:
  using std::runtime_error::runtime_error;
};

// A reference to a scene object, a component or an interface of one. Reads as none from the moment of its
// destruction, wherever it is kept. For the thread of the world only.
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

  // The target, or null once it is gone. Not to be kept beyond the call.
  T* Get() const { return _life && _life->Alive ? _target : nullptr; }
  explicit operator bool() const { return Get() != nullptr; }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (T* target = Get()) return *target;
    throw MissingObject(std::string(TypeName<T>()) + (_life ? " is gone" : " was never set"));
  }

  // Two references are equal when they name the same object; all that read as none are equal.
  friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
  friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
  friend bool operator==(const Ref& a, std::nullptr_t) { return a.Get() == nullptr; }

  // Identity that outlives the target, for keys of maps.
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
// Equality for keys of maps: a destroyed target stays the key it was.
struct RefIdentical {
  template <class T>
  bool operator()(const Ref<T>& a, const Ref<T>& b) const {
    return a.Identity() == b.Identity();
  }
};

}  // namespace Skelder
