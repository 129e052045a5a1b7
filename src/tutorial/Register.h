#pragma once

namespace Skelder {

class ComponentRegistry;
class ViewControllerFactory;

void AddTutorialComponents(ComponentRegistry& registry);
// After the screens of the match: those of the tutorial's matches get their lesson or their tips.
void AddTutorialScreens(ViewControllerFactory& screens);

}  // namespace Skelder
