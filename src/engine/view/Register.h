#pragma once

namespace Skelder {

class ComponentRegistry;

// The components of the view under the names that templates use.
void AddViewComponents(ComponentRegistry& registry);

}  // namespace Skelder
