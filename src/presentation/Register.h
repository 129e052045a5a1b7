#pragma once

namespace Skelder {

class ComponentRegistry;

// Registers this folder's components, so that templates can use them.
void AddPresentationComponents(ComponentRegistry& registry);

}  // namespace Skelder
