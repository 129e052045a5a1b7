#pragma once

#include <cstddef>
#include <string_view>

namespace Skelder {

// The limits of a player's name. They count UTF-16 units, as the text fields do. Most emoji have two.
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

// A name that others can see: a single line, and not empty or invisible.
constexpr bool IsPlayerName(std::string_view name) {
  const size_t units = CountUtf16Units(name);
  for (char each : name) {
    const auto byte = static_cast<unsigned char>(each);
    if (byte < ' ' || byte == 0x7F) return false;
  }
  // Line breaks of several bytes, and characters that change the direction of the text.
  for (std::string_view hidden : {"\u0085", "\u2028", "\u2029", "\u202B", "\u202D", "\u202E", "\u2067"})
    if (name.find(hidden) != std::string_view::npos) return false;
  bool isVisible = false;
  for (std::string_view rest = name; !rest.empty() && !isVisible;) {
    size_t blank = 0;
    for (std::string_view each : {" ", "\u00A0", "\u2009", "\u200B", "\u3000", "\u3164"})
      if (rest.starts_with(each)) blank = each.size();
    isVisible = blank == 0;
    rest.remove_prefix(blank);
  }
  return isVisible && units >= MinNameUnits && units <= MaxNameUnits;
}

}  // namespace Skelder
