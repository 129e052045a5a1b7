#include "screens/Register.h"

#include "screens/ranking/RankingViewController.h"

namespace Skelder {

void AddRankingComponents(ComponentRegistry& registry) {
  registry.Add<RankingItem>();
  registry.Add<RankingCharButton>();
  registry.Add<RankingView>();
}

void AddRankingScreens(ViewControllerFactory& screens) {
  screens.Add<RankingViewController>(Ranking);
}

}  // namespace Skelder
