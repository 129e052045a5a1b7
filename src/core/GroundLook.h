#pragma once

#include <cstdint>
#include <span>

#include "engine/Bytes.h"

namespace Skelder {

// The ground of an arena seen from above, in the file "scenes/<scene>.ground". It consists of two square
// pictures with 4 bytes a pixel. Their rows begin in the south, and the arena's middle is in their middle.
struct GroundLook {
  uint16_t Side = 0;   // pixels
  uint16_t Width = 0;  // units
  Bytes Land;          // colour of the ground, and the distance to the nearest path
  Bytes Paths;         // colour that a path would have here, and the distance to the nearest open water

  // Distances are negative inside paths and water. They are stored as bytes from -Reach (0) to Reach (255).
  static constexpr float Reach = 2.5f;
};

// Throws WireError if the bytes aren't such pictures.
GroundLook ReadGroundLook(std::span<const uint8_t> bytes);
Bytes WriteGroundLook(const GroundLook& look);

}  // namespace Skelder
