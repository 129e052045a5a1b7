#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/Bytes.h"

namespace Skelder {

struct Decoder {
  std::string_view Name;
  // Reads the bytes, uses what came of them, and writes and reads it again. Throws WireError for bytes that
  // are refused and std::logic_error when what was written isn't what was read.
  void (*Run)(std::span<const uint8_t> bytes);
  // Good bytes to start from.
  std::vector<Bytes> (*Seeds)();
};

std::span<const Decoder> Decoders();

}  // namespace Skelder
