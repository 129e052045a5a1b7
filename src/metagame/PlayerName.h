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

// Others see the name: it is one line, and there is something to see.
constexpr bool IsPlayerName(std::string_view name) {
  const size_t units = CountUtf16Units(name);
  bool isVisible = false;
  for (char each : name) {
    const auto byte = static_cast<unsigned char>(each);
    if (byte < ' ' || byte == 0x7F) return false;
    isVisible = isVisible || byte != ' ';
  }
  // Line breaks of several bytes, and what turns the text around.
  for (std::string_view hidden : {"\xC2\x85", "\xE2\x80\xA8", "\xE2\x80\xA9", "\xE2\x80\xAE"})
    if (name.find(hidden) != std::string_view::npos) return false;
  return isVisible && units >= MinNameUnits && units <= MaxNameUnits;
}

}  // namespace Skelder
