#pragma once

namespace Skelder {

class ComponentRegistry;

void AddHudComponents(ComponentRegistry& registry);

}  // namespace Skelder
