#pragma once

namespace Skelder {

class ComponentRegistry;
class ViewControllerFactory;

void AddScreenComponents(ComponentRegistry& registry);
// Each screen under its name
void AddScreens(ViewControllerFactory& screens);

}  // namespace Skelder
