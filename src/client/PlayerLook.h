#pragma once

namespace Skelder {

class SceneObject;

// Lets the keyboard (arrows or WASD) or a finger that drags from where it touches move the player.
void SteerByHand(SceneObject& player);

}  // namespace Skelder
