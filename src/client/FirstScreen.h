#pragma once

#include "screens/ViewControllerFactory.h"

namespace Skelder {

// The menu, or the match that still runs for the player. The first run begins with the choice of a character
// and the lesson, as far as the player has come.
void OpenFirstScreen(const ViewControllerFactory& screens);

}  // namespace Skelder
