#pragma once

namespace Skelder {

class World;

// Server only, when a match starts: creates the arena's crates, and barrels at some of its places.
void SpawnInitialObstacles(World& world);

}  // namespace Skelder
