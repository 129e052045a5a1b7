#pragma once

#include <algorithm>
#include <cstddef>
#include <string_view>

namespace Skelder {

// The limits of a player's name. They count UTF-16 units, as the text fields do. Most emoji have two.
inline constexpr size_t MinNameUnits = 3;
inline constexpr size_t MaxNameUnits = 20;

// For a player who hasn't chosen a name yet.
inline constexpr const char* DefaultPlayerName = "Player";

constexpr size_t CountUtf16Units(std::string_view utf8) {
  size_t units = 0;
  for (char each : utf8) {
    const auto byte = static_cast<unsigned char>(each);
    const bool isFirst = (byte & 0xC0) != 0x80;
    units += isFirst ? (byte >= 0xF0 ? 2 : 1) : 0;
  }
  return units;
}

// Returns the name as it is stored and shown: without the blanks at its ends. Invisible letters are blanks,
// too.
constexpr std::string_view WithoutBlanks(std::string_view name) {
  constexpr std::string_view Blanks[] = {" ",      "\t",     "\r",     "\n",     "\v",    "\f",
                                         "\u00A0", "\u2009", "\u200B", "\u3000", "\u3164"};
  const auto cut = [&name](std::string_view blank) {
    const bool atStart = name.starts_with(blank), atEnd = !atStart && name.ends_with(blank);
    if (atStart) name.remove_prefix(blank.size());
    if (atEnd) name.remove_suffix(blank.size());
    return atStart || atEnd;
  };
  while (std::ranges::any_of(Blanks, cut)) {
  }
  return name;
}

// A name that others can see: a single line, and neither too short nor too long without its blanks.
constexpr bool IsPlayerName(std::string_view typed) {
  const std::string_view name = WithoutBlanks(typed);
  for (char each : name) {
    const auto byte = static_cast<unsigned char>(each);
    if (byte < ' ' || byte == 0x7F) return false;
  }
  // Line breaks of several bytes, and characters that change the direction of the text.
  for (std::string_view hidden : {"\u0085", "\u2028", "\u2029", "\u202B", "\u202D", "\u202E", "\u2067"})
    if (name.find(hidden) != std::string_view::npos) return false;
  const size_t units = CountUtf16Units(name);
  return units >= MinNameUnits && units <= MaxNameUnits;
}

}  // namespace Skelder
