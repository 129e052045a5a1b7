#include "hud/Register.h"

#include "hud/GameplayView.h"

namespace Skelder {

void AddHudComponents(ComponentRegistry& registry) {
  registry.Add<FloatingJoystick>();
  registry.Add<WeaponJoystick>();
  registry.Add<ButtonView>();
  registry.Add<TextScrollerView>();
  registry.Add<GameplayView>();
}

}  // namespace Skelder
