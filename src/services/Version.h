#pragma once

#include <charconv>
#include <compare>
#include <stdexcept>
#include <string>
#include <vector>

namespace Skelder {

// "1.4.12": two to four numbers. The first number counts most. 2.0 is lower than 2.0.0.
struct Version {
  std::vector<int32_t> Parts;
  auto operator<=>(const Version&) const = default;

  // Throws std::invalid_argument if the text is not a version.
  static Version Parse(const std::string& text) {
    Version version;
    const char* at = text.data();
    const char* end = at + text.size();
    while (true) {
      int32_t part = -1;
      const auto [after, problem] = std::from_chars(at, end, part);
      if (problem != std::errc() || part < 0) break;
      version.Parts.push_back(part);
      if (after == end && version.Parts.size() >= 2 && version.Parts.size() <= 4) return version;
      if (after == end || *after != '.') break;
      at = after + 1;
    }
    throw std::invalid_argument("expected a version such as 1.4.12, found \"" + text + "\"");
  }
};

}  // namespace Skelder
