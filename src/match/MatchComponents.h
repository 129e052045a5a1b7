#pragma once

namespace Skelder {

class ComponentRegistry;

// Makes the components of the headless match known to templates and scenes.
void RegisterMatchComponents(ComponentRegistry& registry);

}  // namespace Skelder
