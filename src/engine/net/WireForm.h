#pragma once

#include <string>

#include "engine/Bytes.h"
#include "engine/Ref.h"

namespace Skelder {

// Adds how values of this type are written: the fields of a record, and the names of an enumeration, since a
// value without a name is refused. A type with its own wire form is described by the bytes of an empty value.
template <class T>
void AddWireForm(std::string& text) {
  text += TypeName(typeid(T)) + "(";
  if constexpr (HasOwnWireForm<T>) {
    for (const uint8_t byte : ToBytes(T{})) text += std::to_string(byte) + " ";
  } else if constexpr (HasFields<T>) {
    T::Fields([&]<class... Owners, class... Types>(const FieldOf<Owners, Types>&... field) {
      ((text += std::string(field.Name) + " ", AddWireForm<Types>(text)), ...);
    });
  } else if constexpr (NamedEnum<T>) {
    for (const auto& entry : EnumEntries<T>)
      text += std::string(entry.Name) + std::to_string(static_cast<int64_t>(entry.Value)) + " ";
  } else if constexpr (IsVector<T>) {
    AddWireForm<typename T::value_type>(text);
  }
  text += ")";
}

}  // namespace Skelder
