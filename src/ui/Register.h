#pragma once

namespace Skelder {

class ComponentRegistry;

// Registers all components that the templates of screens can use: those of the canvas and those of the
// framework.
void AddUiComponents(ComponentRegistry& registry);

}  // namespace Skelder
