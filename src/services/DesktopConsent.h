#pragma once

#include "engine/Preferences.h"
#include "engine/World.h"
#include "services/PlatformLibraries.h"

namespace Skelder {

// The library behind GDPRHelper on a desktop: consent is asked for where the law wants it, in the European
// Economic Area, the United Kingdom and Switzerland, and the device remembers that it was given.
//
// Needs the world's DeviceInfoRetriever once it is asked.
void AddDesktopConsent(World& world, Preferences& preferences, PlatformLibraries& libraries);

}  // namespace Skelder
