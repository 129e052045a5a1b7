#pragma once

namespace Skelder {

class ComponentRegistry;

// What developers place in test scenes: content/objects/testers/.
void AddDebugComponents(ComponentRegistry& registry);

}  // namespace Skelder
