#pragma once

#include "debug/Register.h"
#include "engine/view/Register.h"
#include "hud/Register.h"
#include "match/MatchComponents.h"
#include "presentation/Register.h"
#include "screens/Register.h"
#include "tutorial/Register.h"
#include "ui/Register.h"

namespace Skelder {

// Registers all components that a template can use, for the client and for programs that check templates.
inline void AddClientComponents(ComponentRegistry& registry) {
  AddViewComponents(registry);
  AddUiComponents(registry);
  AddHudComponents(registry);
  AddScreenComponents(registry);
  AddTutorialComponents(registry);
  RegisterMatchComponents(registry);
  AddPresentationComponents(registry);
  AddDebugComponents(registry);
}

// Adds all screens that others can open.
inline void AddClientScreens(ViewControllerFactory& screens) {
  AddHudScreens(screens);
  AddScreens(screens);
  AddTutorialScreens(screens);
}

}  // namespace Skelder
