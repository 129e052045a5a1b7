#include "screens/Register.h"

#include "protocol/find_match_answer.pb.h"
#include "screens/Menus.h"
#include "screens/matchmaking/MatchmakingViewController.h"
#include "screens/matchmaking/RulesetView.h"
#include "screens/matchmaking/SelectGameModeViewController.h"

namespace Skelder {

void AddMatchmakingComponents(ComponentRegistry& registry) {
  registry.Add<MatchmakingView>();
  registry.Add<MatchmakingMapView>();
  registry.Add<LandingMarker>();
  registry.Add<LandingPlayerIcon>();
  registry.Add<SelectGameModeView>();
  registry.Add<SelectGameModeButton>();
  registry.Add<RulesetView>();
  registry.Add<RulesetViewElement>();
}

void AddMatchmakingScreens(ViewControllerFactory& screens) {
  screens.Add<SelectGameModeViewController>(SelectGameMode);
  screens.Add<MatchmakingViewController>(Matchmaking);
  screens.Add(TeamMatch, [&screens](const protos::FindMatchAnswer& match) {
    auto screen = std::make_shared<MatchmakingViewController>(screens);
    screen->SetupTeamMatch(match);
    return screen;
  });
  screens.Add(RejoinMatch, [&screens](const MatchInfo& match) {
    auto screen = std::make_shared<MatchmakingViewController>(screens);
    screen->SetupRejoinMatchInfo(match);
    return screen;
  });
}

}  // namespace Skelder
