#pragma once

#include "screens/ViewControllerFactory.h"

namespace Skelder {

// Opens the menu, or the player's match if it is still running. For a new player, opens the choice of a
// character or the lesson, depending on how far the player has come.
void OpenFirstScreen(const ViewControllerFactory& screens);

}  // namespace Skelder
