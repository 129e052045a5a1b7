#pragma once

namespace Skelder {

class World;

// On the server, at the start of a match: the arena's crates, and barrels at some of its places.
void SpawnInitialObstacles(World& world);

}  // namespace Skelder
