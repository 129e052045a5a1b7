#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string_view>
#include <type_traits>

// Each record has one list of its fields. The network format, JSON loading and debug texts all use this list.
//
//   struct HealthData {
//     int16_t Health = 0, MaxHealth = 0;
//     static constexpr auto Fields =
//         FieldList(Field("Health", &HealthData::Health), Field("MaxHealth", &HealthData::MaxHealth));
//   };
namespace Skelder {

template <class Owner, class Type>
struct FieldOf {
  std::string_view Name;
  Type Owner::*Member;
};

template <class Owner, class Type>
constexpr FieldOf<Owner, Type> Field(std::string_view name, Type Owner::*member) {
  return {name, member};
}

// A field list is a function that calls `use` with all fields. Lists as std::tuple made compiling very slow.
template <class... Items>
constexpr auto FieldList(Items... items) {
  return [=](auto&& use) { return use(items...); };
}

// The fields of the base record, followed by the record's own fields.
template <class Base, class... Items>
constexpr auto FieldListWith(const Base& base, Items... items) {
  return base([&](const auto&... inherited) { return FieldList(inherited..., items...); });
}

template <class T>
concept HasFields = requires {
  T::Fields;
};

// Calls `call` with the name and value of each field, in the order of their declaration.
template <HasFields T, class F>
constexpr void ForEachField(T& record, F&& call) {
  std::remove_const_t<T>::Fields(
      [&](const auto&... field) { (call(field.Name, record.*(field.Member)), ...); });
}

// The names of an enumeration come from a function beside it:
//   constexpr auto EnumTable(GameMode) { return EnumNames<GameMode>({{"Solo", GameMode::Solo}, ...}); }
template <class E>
struct EnumName {
  std::string_view Name;
  E Value;
};
template <class E, size_t N>
constexpr std::array<EnumName<E>, N> EnumNames(const EnumName<E> (&names)[N]) {
  return std::to_array(names);
}

template <class E>
concept NamedEnum = std::is_enum_v<E> && requires {
  EnumTable(E{});
};

template <NamedEnum E>
constexpr auto EnumEntries = EnumTable(E{});

template <NamedEnum E>
constexpr bool IsKnown(E value) {
  for (const auto& entry : EnumEntries<E>)
    if (entry.Value == value) return true;
  return false;
}

// Returns "" if the value has no name.
template <NamedEnum E>
constexpr std::string_view NameOf(E value) {
  for (const auto& entry : EnumEntries<E>)
    if (entry.Value == value) return entry.Name;
  return {};
}

template <NamedEnum E>
constexpr std::optional<E> EnumByName(std::string_view name) {
  for (const auto& entry : EnumEntries<E>)
    if (entry.Name == name) return entry.Value;
  return std::nullopt;
}

}  // namespace Skelder
