#pragma once

#include "metagame/IMetagameClient.h"

namespace Skelder {

class SceneWireframe;

// Tells the player that a request has failed. If only the answer was lost, asks the player to look whether it
// has worked, instead of showing `message`.
CodeCallback TellFailure(SceneWireframe& wireframe, std::string message);

}  // namespace Skelder
