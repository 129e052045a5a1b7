#include "hud/Register.h"

#include "hud/GameplayViewController.h"
#include "hud/WeaponStats.h"
#include "screens/Menus.h"

namespace Skelder {

void AddHudComponents(ComponentRegistry& registry) {
  registry.Add<FloatingJoystick>();
  registry.Add<WeaponJoystick>();
  registry.Add<ButtonView>();
  registry.Add<TextScrollerView>();
  registry.Add<TextScrollerLine>();
  registry.Add<HintLine>();
  registry.Add<WeaponStatsHeaderView>();
  registry.Add<WeaponStatsView>();
  registry.Add<TouchCollector>();
  registry.Add<Vignette>();
  registry.Add<MiniMapViewController>();
  registry.Add<AwayTeamPlayersViewController>();
  registry.Add<TeamArrow>();
  registry.Add<GameplaySpectateView>();
  registry.Add<GameplayView>();
}

void AddHudScreens(ViewControllerFactory& screens) {
  screens.Add<GameplayViewController>(Gameplay);
}

}  // namespace Skelder
