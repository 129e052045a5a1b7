#pragma once

#include <functional>
#include <string>
#include <type_traits>
#include <utility>

#include "engine/Template.h"

namespace Skelder {

// Lets templates call a function of a component from buttons, events and timers, with one argument or none:
//   {"Call": "UITween_Add_Currency.PlayTo", "On": "Gold", "With": 500}
template <class T, class... Value, class F>
void AddCallOf(ComponentRegistry& registry, std::string name, F function) {
  static_assert(sizeof...(Value) <= 1);
  registry.AddAction(std::move(name), [function](SceneObject& target, const JsonValue& value) {
    T* component = target.Get<T>();
    if (!component) value.Fail("an object with a " + std::string(TypeName<T>()));
    // Without "With", the value is the call itself.
    if (sizeof...(Value) == 0 && !value.IsObject()) value.Fail("a call without a value");
    return [function, called = Ref<T>(component), ... given = ReadJson<std::remove_cvref_t<Value>>(value)] {
      std::invoke(function, *called, given...);
    };
  });
}
template <class T, class... Value>
void AddCall(ComponentRegistry& registry, std::string name, void (T::*method)(Value...)) {
  AddCallOf<T, Value...>(registry, std::move(name), method);
}

}  // namespace Skelder
