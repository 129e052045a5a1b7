#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/Bytes.h"

namespace Skelder {

struct Decoder {
  std::string_view Name;
  // Reads the bytes, uses the result, and writes and reads it again. Throws WireError if the bytes are
  // refused, and std::logic_error if the result differs the second time.
  void (*Run)(std::span<const uint8_t> bytes);
  // valid bytes to start with
  std::vector<Bytes> (*Seeds)();
};

std::span<const Decoder> Decoders();

}  // namespace Skelder
