#pragma once

#include <cstdint>

#include "engine/Math.h"

namespace Skelder {

class GameBehaviour;

// Returns yellow for little damage and red for much.
Color DamageColor(int32_t damage);

// Shows an explosion at the position of `exploding`, and shakes the camera. The effect destroys itself.
void ShowExplosion(const GameBehaviour& exploding, int32_t damage, bool hasSlow = false);

}  // namespace Skelder
