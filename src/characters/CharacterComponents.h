#pragma once

namespace Skelder {

class ComponentRegistry;

// Makes the components of player objects known to templates.
void RegisterCharacterComponents(ComponentRegistry& registry);

}  // namespace Skelder
