#pragma once

#include <string>

namespace Skelder {

class SceneWireframe;

// Tells the player that a purchase with this code has failed, or that nobody knows: then the reload shows
// what is owned.
void TellPurchaseFailed(SceneWireframe& wireframe, const std::string& code);

}  // namespace Skelder
