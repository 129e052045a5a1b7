#pragma once

#include "engine/Preferences.h"
#include "engine/World.h"
#include "services/PlatformLibraries.h"

namespace Skelder {

// Replaces a phone's library behind GDPRHelper. Consent is asked for where the law demands it: in the
// European Economic Area, the United Kingdom and Switzerland. The device remembers the player's consent.
//
// Needs the world's DeviceInfoRetriever when the game asks for consent.
void AddDesktopConsent(World& world, Preferences& preferences, PlatformLibraries& libraries);

}  // namespace Skelder
