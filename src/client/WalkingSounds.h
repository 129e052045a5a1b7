#pragma once

namespace Skelder {

class SceneObject;

// Lets the steps of a player be heard, on whatever it walks. To be added once its model is there.
void HearSteps(SceneObject& player);

}  // namespace Skelder
