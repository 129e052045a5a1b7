#pragma once

#include <string>
#include <typeindex>

#include "engine/net/NetworkBehaviour.h"

// How the log writes networked values when it follows an object (engine/DebugLog.h). Only files that register
// components should include this, because it takes long to compile.
namespace Skelder {

template <class T>
std::string TextOf(const T& value) {
  if constexpr (requires { value.ToString(); }) {
    return value.ToString();
  } else if constexpr (HasFields<T>) {
    std::string text;
    ForEachField(value, [&](std::string_view name, const auto& field) {
      text += (text.empty() ? "" : ", ") + std::string(name) + " " + TextOf(field);
    });
    return "{" + text + "}";
  } else if constexpr (NamedEnum<T>) {
    return std::string(NameOf(value));
  } else if constexpr (std::is_enum_v<T>) {
    return std::to_string(static_cast<std::underlying_type_t<T>>(value));
  } else if constexpr (std::is_same_v<T, bool>) {
    return value ? "true" : "false";
  } else if constexpr (std::is_arithmetic_v<T>) {
    return std::to_string(value);
  } else if constexpr (std::is_same_v<T, std::string>) {
    return "\"" + value + "\"";
  } else if constexpr (std::is_same_v<T, Vec2>) {
    return "(" + std::to_string(value.x) + " " + std::to_string(value.y) + ")";
  } else if constexpr (std::is_same_v<T, Vec3>) {
    return "(" + std::to_string(value.x) + " " + std::to_string(value.y) + " " + std::to_string(value.z) +
           ")";
  } else if constexpr (std::is_same_v<T, Ticks>) {
    return std::to_string(value.Count);
  } else if constexpr (std::is_same_v<T, Tick>) {
    return std::to_string(value.Value);
  } else if constexpr (std::is_same_v<T, Deadline>) {
    return value == Deadline::UntilUnlocked() ? "until unlocked" : TextOf(value.At);
  } else if constexpr (IsVector<T> && !std::is_same_v<T, Bytes>) {
    std::string text;
    for (const auto& item : value) text += (text.empty() ? "" : ", ") + TextOf(item);
    return "[" + text + "]";
  } else {
    return std::to_string(ToBytes(value).size()) + " bytes";
  }
}

using ValueText = std::string (*)(const SyncedValue&);
void AddValueText(std::type_index synced, ValueText text);

// Makes the log show Synced values of these types. For other types, it only shows the type.
template <class... Types>
void ShowInLog() {
  (AddValueText(
       typeid(Synced<Types>),
       [](const SyncedValue& value) { return TextOf(static_cast<const Synced<Types>&>(value).Get()); }),
   ...);
}

// Writes a line with the changed values if the log follows the component's object. The numbers in it are the
// indices of the component's Synced members.
class ValueLog {
public:
  explicit ValueLog(const NetworkBehaviour& component);
  ~ValueLog();
  bool IsWanted() const { return _component != nullptr; }
  void Add(size_t place, const SyncedValue& value);
  void Add(ISyncedObject& object);

private:
  const NetworkBehaviour* _component;
  std::string _text;
};

}  // namespace Skelder
