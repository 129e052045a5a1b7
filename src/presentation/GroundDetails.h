#pragma once

#include "core/BiomeMap.h"
#include "engine/Random.h"
#include "engine/view/Mesh.h"

namespace Skelder {

// A place on the arena's ground. Distances are shares of GroundLook::Reach, negative inside.
struct GroundSpot {
  Vec2 Place;
  BiomeType Biome = BiomeType::None;
  Color Land, Path;  // the colours of the country and of a path through it
  float ToPath = 1, ToWater = 1;
  Vec2 AlongPath{1, 0};
};

// Lays what belongs there: pebbles and tracks on paths, fallen leaves, cracks in the rock, drifts of snow.
// May leave the place empty.
void AddGroundDetail(Mesh& mesh, Random& random, const GroundSpot& spot);

}  // namespace Skelder
