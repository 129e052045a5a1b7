#pragma once

namespace Skelder {

class ComponentRegistry;

// What templates can name of this folder.
void AddPresentationComponents(ComponentRegistry& registry);

}  // namespace Skelder
