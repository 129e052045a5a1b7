#include "screens/Register.h"

#include "screens/Menus.h"
#include "screens/options/NameRequestViewController.h"
#include "screens/options/OptionsViewController.h"

namespace Skelder {

void AddOptionsComponents(ComponentRegistry& registry) {
  registry.Add<Option>();
  registry.Add<OptionsView>();
  registry.Add<NameRequestView>();
}

void AddOptionsScreens(ViewControllerFactory& screens) {
  screens.Add<OptionsViewController>(Options);
  screens.Add<NameRequestViewController>(NameRequest);
}

}  // namespace Skelder
