#pragma once

namespace Skelder {

class IWindow;
class World;

// What a device that allows cheats has besides the panel (DebugView): the cheats' keys, and a line to match
// servers that the panel can make worse.
void AddDebugTools(World& world, const IWindow& window);

}  // namespace Skelder
