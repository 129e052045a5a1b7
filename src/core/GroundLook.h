#pragma once

#include <cstdint>
#include <span>

#include "engine/Bytes.h"

namespace Skelder {

// The ground of an arena from above: "scenes/<scene>.ground". Two square pictures of 4 bytes
// a pixel, rows from the south, with the arena's middle in their middle.
struct GroundLook {
  uint16_t Side = 0;   // pixels
  uint16_t Width = 0;  // units
  Bytes Land;          // colour of the ground; how far it is to the nearest path
  Bytes Paths;         // colour of a path that would lie here; how far it is to the nearest open water

  // Distances are negative inside, and written from -Reach (0) to Reach (255).
  static constexpr float Reach = 2.5f;
};

// Throws WireError for bytes that are no such pictures.
GroundLook ReadGroundLook(std::span<const uint8_t> bytes);
Bytes WriteGroundLook(const GroundLook& look);

}  // namespace Skelder
