#include "screens/Register.h"

#include "screens/leagues/LeagueViewController.h"

namespace Skelder {

void AddLeagueComponents(ComponentRegistry& registry) {
  registry.Add<LeagueCellView>();
  registry.Add<LeagueView>();
}

void AddLeagueScreens(ViewControllerFactory& screens) {
  screens.Add<LeagueViewController>(Leagues);
}

}  // namespace Skelder
