#pragma once

#include "engine/Layers.h"

namespace Skelder {

// The game's collision layers. Content uses their names, so the numbers can be changed.
namespace Layer {
constexpr int Default = 0;
constexpr int Player = 1;
constexpr int Obstacle = 2;          // walls, rocks and houses: stop everything
constexpr int ObstacleBombPass = 3;  // low cover: stops players and shots, but not bombs
constexpr int Droppable = 4;         // items on the ground
constexpr int Projectile = 5;
constexpr int Ground = 6;
constexpr int LakeBorder = 7;
constexpr int LakeInside = 8;
constexpr int Trigger = 9;  // areas that only report what is inside them
constexpr int Roof = 10;
}  // namespace Layer

LayerTable GameLayers();

}  // namespace Skelder
