#pragma once

namespace Skelder {

class ComponentRegistry;

// Everything that the templates of screens can name: the canvas's own components and those of the framework.
void AddUiComponents(ComponentRegistry& registry);

}  // namespace Skelder
