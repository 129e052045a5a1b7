#pragma once

#include <vector>

#include "engine/Math.h"

namespace Skelder {

class NavMesh;

// Ground with a single way in that one player can hold against everybody inside: a place in each. The mesh
// lies within `edge` of the origin.
std::vector<Vec2> FindDeadEnds(const NavMesh& mesh, float edge);

}  // namespace Skelder
