#pragma once

namespace Skelder {

class ComponentRegistry;
class ViewControllerFactory;

void AddTutorialComponents(ComponentRegistry& registry);
// Must be called after the screens of the match were added: adds the lesson or the tips to the tutorial's
// matches.
void AddTutorialScreens(ViewControllerFactory& screens);

}  // namespace Skelder
