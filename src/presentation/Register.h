#pragma once

namespace Skelder {

class ComponentRegistry;

// Makes this folder's components known to templates.
void AddPresentationComponents(ComponentRegistry& registry);

}  // namespace Skelder
