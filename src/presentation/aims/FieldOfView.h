#pragma once

#include <vector>

#include "engine/Math.h"

namespace Skelder {

// The corners, in order, of what is seen from a point up to a radius: obstacles hide what lies behind them.
// All is measured from that point.
std::vector<Vec2> SeenWithin(float radius, const std::vector<std::vector<Vec2>>& obstacles);

}  // namespace Skelder
