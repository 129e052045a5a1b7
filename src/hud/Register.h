#pragma once

namespace Skelder {

class ComponentRegistry;
class ViewControllerFactory;

void AddHudComponents(ComponentRegistry& registry);
void AddHudScreens(ViewControllerFactory& screens);

}  // namespace Skelder
