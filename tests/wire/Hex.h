#pragma once

#include <string>

#include "engine/Bytes.h"

namespace Skelder {

// Returns a text such as "08 01 0E".
inline std::string Hex(std::span<const uint8_t> bytes) {
  constexpr char digits[] = "0123456789ABCDEF";
  std::string text;
  for (uint8_t byte : bytes) {
    if (!text.empty()) text += ' ';
    text += {digits[byte >> 4], digits[byte & 15]};
  }
  return text;
}

}  // namespace Skelder
