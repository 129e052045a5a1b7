#pragma once

#include <functional>

#include "metagame/IMetagameClient.h"

namespace Skelder {

class SceneWireframe;

// For a screen that buys: tells the player that the purchase has failed, or that nobody knows, and then the
// reload shows what is owned. `stopWaiting` returns whether the screen is still there: when a match has begun
// over the store's own sheet, nobody needs to hear that the purchase was cancelled.
CodeCallback WhenPurchaseFails(SceneWireframe& wireframe, std::function<bool()> stopWaiting);

}  // namespace Skelder
