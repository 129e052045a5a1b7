#pragma once

namespace Skelder {

class ComponentRegistry;

// Registers the components of the view, so that templates can use them.
void AddViewComponents(ComponentRegistry& registry);

}  // namespace Skelder
