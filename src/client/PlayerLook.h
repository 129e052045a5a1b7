#pragma once

namespace Skelder {

class MainPlayerHolder;
class SceneObject;
class World;

// Lets the keyboard (arrows or WASD) or a finger that drags from where it touches move the player. Q drinks,
// E and R use the consumables.
void SteerByHand(SceneObject& player);
// Lets the main camera follow whom the match is shown for, from above.
void FollowFromAbove(World& world, MainPlayerHolder& followed);

}  // namespace Skelder
