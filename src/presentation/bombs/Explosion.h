#pragma once

#include <cstdint>

#include "engine/Math.h"

namespace Skelder {

class GameBehaviour;

// From yellow for weak things to red for deadly ones
Color DamageColor(int32_t damage);

// Shows a blast where `exploding` is, and shakes the camera. The effect removes itself.
void ShowExplosion(const GameBehaviour& exploding, int32_t damage, bool hasSlow = false);

}  // namespace Skelder
