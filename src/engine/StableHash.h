#pragma once

#include <cstdint>
#include <string_view>

namespace Skelder {

// The same number for the same text on every machine, so that it can be stored and sent.
constexpr uint32_t StableHash(std::string_view text) {
  uint32_t hash = 2166136261u;
  for (const char letter : text) hash = (hash ^ static_cast<uint8_t>(letter)) * 16777619u;
  return hash;
}

}  // namespace Skelder
