#include "screens/Register.h"

#include "screens/winner/GameplayWinnerViewController.h"

namespace Skelder {

void AddWinnerComponents(ComponentRegistry& registry) {
  registry.Add<WinnerStatsView>();
  registry.Add<GameplayWinnerBackgroundView>();
  registry.Add<GameplayWinnerView>();
}

void AddWinnerScreens(ViewControllerFactory& screens) {
  screens.Add<GameplayWinnerViewController>(GameplayWinner);
}

}  // namespace Skelder
