#pragma once

#include <cstdint>

#include "engine/Math.h"

namespace Skelder {

class GameBehaviour;

// From yellow for weak things to red for deadly ones
Color DamageColor(int32_t damage);

// What is seen of a blast where `exploding` is. It goes by itself, and shakes the camera.
void ShowExplosion(const GameBehaviour& exploding, int32_t damage, bool hasSlow = false);

}  // namespace Skelder
