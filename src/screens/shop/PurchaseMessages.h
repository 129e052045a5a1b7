#pragma once

#include <functional>

#include "metagame/IMetagameClient.h"

namespace Skelder {

class SceneWireframe;

// Tells the player that a purchase has failed, or that its result is unknown until the next reload.
// `stopWaiting` returns whether the screen still exists. It doesn't if a match has begun while the store was
// open, and then a cancelled purchase needs no message.
CodeCallback WhenPurchaseFails(SceneWireframe& wireframe, std::function<bool()> stopWaiting);

}  // namespace Skelder
