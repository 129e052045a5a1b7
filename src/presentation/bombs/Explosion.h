#pragma once

#include <cstdint>
#include <string>

#include "engine/Math.h"

namespace Skelder {

class GameBehaviour;

// Returns yellow for little damage and red for much.
Color DamageColor(int32_t damage);

// Shows an explosion at the position of `exploding`, together with another effect if there is one, and shakes
// the camera. The effects destroy themselves.
void ShowExplosion(const GameBehaviour& exploding, int32_t damage, const std::string& addedEffect = {});

}  // namespace Skelder
