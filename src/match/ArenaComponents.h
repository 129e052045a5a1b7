#pragma once

namespace Skelder {

class ComponentRegistry;

// Makes the components of the arena's objects known to templates and scenes.
void RegisterArenaComponents(ComponentRegistry& registry);

}  // namespace Skelder
