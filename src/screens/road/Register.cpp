#include "screens/Register.h"

#include "screens/road/TrophyRoadViewController.h"

namespace Skelder {

void AddRoadComponents(ComponentRegistry& registry) {
  registry.Add<TrophyRoadProgressBarView>();
  registry.Add<TrophyRoadLeagueBadgeView>();
  registry.Add<TrophyRoadStepRewardView>();
  registry.Add<TrophyRoadItemRewardView>();
  registry.Add<TrophyRoadItemLeagueView>();
  registry.Add<TrophyRoadItemMarginView>();
  registry.Add<TrophyRoadVerticalPoolingScroll>();
  registry.Add<TrophyRoadView>();
}

void AddRoadScreens(ViewControllerFactory& screens) {
  screens.Add(TrophyRoad, [&screens, claims = std::make_shared<TrophyRoadClaims>(screens.Shared)] {
    return std::make_shared<TrophyRoadViewController>(screens, claims);
  });
}

}  // namespace Skelder
