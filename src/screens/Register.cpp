#include "screens/Register.h"

#include "screens/lobby/CharTextureRenderer.h"
#include "screens/results/GameplayResultsViewController.h"
#include "screens/winner/GameplayWinnerViewController.h"

namespace Skelder {

void AddScreenComponents(ComponentRegistry& registry) {
  registry.Add<Character3dView>();
  registry.Add<CharTextureRenderer>();
  registry.Add<UpgradeBar>();
  registry.Add<EquippedLoadoutItemCell>();
  registry.Add<EquippedLoadoutView>();
  registry.Add<WinnerStatsView>();
  registry.Add<GameplayWinnerBackgroundView>();
  registry.Add<GameplayWinnerView>();
  registry.Add<GameplayResultsViewItemCell>();
  registry.Add<GameplayResultsView>();
}

void AddScreens(ViewControllerFactory& screens) {
  screens.Add<GameplayWinnerViewController>(GameplayWinner);
  screens.Add<GameplayResultsViewController>(GameplayResults);
}

}  // namespace Skelder
