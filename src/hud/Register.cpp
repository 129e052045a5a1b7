#include "hud/Register.h"

#include "hud/ButtonView.h"
#include "hud/Joystick.h"

namespace Skelder {

void AddHudComponents(ComponentRegistry& registry) {
  registry.Add<FloatingJoystick>();
  registry.Add<WeaponJoystick>();
  registry.Add<ButtonView>();
}

}  // namespace Skelder
