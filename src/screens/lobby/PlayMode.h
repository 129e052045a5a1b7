#pragma once

#include "match/MatchTypes.h"
#include "screens/ViewControllerFactory.h"

namespace Skelder {

// Leads into a match of that mode; a new player's first matches are played against bots, whatever the mode.
void GoToMatchMakingView(const ViewControllerFactory& screens, GameMode mode);

// A match against bots on this device. The match screen opens when it can be shown.
void PlayLocal(const ViewControllerFactory& screens, MatchType type);

}  // namespace Skelder
