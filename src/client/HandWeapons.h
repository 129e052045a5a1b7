#pragma once

namespace Skelder {

class GameInputHolder;
class SceneObject;

// Lets the keys 1, 2 and 3 use the weapons of the local player: held, each aims where the mouse points; let
// go, it shoots. Q drinks, E and R use the consumables, F uses the special or ends it.
void AimByHand(SceneObject& player, GameInputHolder& inputs);

}  // namespace Skelder
