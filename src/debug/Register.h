#pragma once

namespace Skelder {

class ComponentRegistry;

// Components that developers place in test scenes: content/objects/testers/.
void AddDebugComponents(ComponentRegistry& registry);

}  // namespace Skelder
