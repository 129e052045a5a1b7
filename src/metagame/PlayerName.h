#pragma once

#include <cstddef>
#include <string_view>

namespace Skelder {

// How long a player's name may be, in the units in which the text fields count: UTF-16 ones, two for most
// emoji.
inline constexpr size_t MinNameUnits = 3;
inline constexpr size_t MaxNameUnits = 20;

constexpr size_t CountUtf16Units(std::string_view utf8) {
  size_t units = 0;
  for (char each : utf8) {
    const auto byte = static_cast<unsigned char>(each);
    const bool isFirst = (byte & 0xC0) != 0x80;
    units += isFirst ? (byte >= 0xF0 ? 2 : 1) : 0;
  }
  return units;
}

constexpr bool IsPlayerName(std::string_view name) {
  const size_t units = CountUtf16Units(name);
  return units >= MinNameUnits && units <= MaxNameUnits;
}

}  // namespace Skelder
