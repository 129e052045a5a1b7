#include "screens/Register.h"

#include "screens/menu/MainMenuViewController.h"

namespace Skelder {

void AddMenuComponents(ComponentRegistry& registry) {
  registry.Add<NavigationButtonView>();
  registry.Add<NavigationView>();
  registry.Add<StatusView>();
  registry.Add<TeamSlot>();
  registry.Add<CharsPanel>();
  registry.Add<MainMenuView>();
}

void AddMenuScreens(ViewControllerFactory& screens) {
  screens.Add<MainMenuViewController>(MainMenu);
}

}  // namespace Skelder
