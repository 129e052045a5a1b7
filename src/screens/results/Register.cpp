#include "screens/Register.h"

#include "screens/results/GameplayResultsViewController.h"

namespace Skelder {

void AddResultsComponents(ComponentRegistry& registry) {
  registry.Add<GameplayResultsViewItemCell>();
  registry.Add<GameplayResultsView>();
}

void AddResultsScreens(ViewControllerFactory& screens) {
  screens.Add<GameplayResultsViewController>(GameplayResults);
}

}  // namespace Skelder
