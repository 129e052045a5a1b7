#pragma once

#include <vector>

#include "engine/Math.h"

namespace Skelder {

class NavMesh;

// Finds pieces of ground with a single entrance that one player could block, and returns a place in each. The
// mesh must lie within `edge` of the origin.
std::vector<Vec2> FindDeadEnds(const NavMesh& mesh, float edge);

}  // namespace Skelder
