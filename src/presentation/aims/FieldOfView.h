#pragma once

#include <vector>

#include "engine/Math.h"

namespace Skelder {

// Returns the outline of the area that can be seen from a point up to a radius. Obstacles hide what is behind
// them. All positions are relative to that point.
std::vector<Vec2> SeenWithin(float radius, const std::vector<std::vector<Vec2>>& obstacles);

}  // namespace Skelder
