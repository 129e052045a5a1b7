#pragma once

#include "core/BiomeMap.h"
#include "engine/Random.h"
#include "engine/view/Mesh.h"

namespace Skelder {

// A place on the arena's ground. Distances are shares of GroundLook::Reach, and negative inside.
struct GroundSpot {
  Vec2 Place;
  BiomeType Biome = BiomeType::None;
  Color Land, Path;  // the colours that land and a path have here
  float ToPath = 1, ToWater = 1;
  Vec2 AlongPath{1, 0};
};

// Adds something that fits the place: pebbles and tracks on paths, fallen leaves, cracks in rocks,
// snowdrifts. Can also add nothing.
void AddGroundDetail(Mesh& mesh, Random& random, const GroundSpot& spot);

}  // namespace Skelder
