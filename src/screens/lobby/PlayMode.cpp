#include "screens/lobby/PlayMode.h"

#include "screens/Matches.h"
#include "screens/Menus.h"

namespace Skelder {

void PlayLocal(const ViewControllerFactory& screens, MatchType type) {
  screens.Shared.Matches.BeginLocal(
      {.Type = type}, [&screens](std::shared_ptr<ClientMatch> match) { screens.Open(Gameplay, match); });
}

void GoToMatchMakingView(const ViewControllerFactory& screens, GameMode mode) {
  if (IsOnBotMatchTutorialStep(screens.Shared.Clients.Caches.PlayerCache->TutorialStep))
    return PlayLocal(screens, MatchType::TutorialMatch);
  const MatchType type = mode == GameMode::Solo  ? MatchType::MultiplayerSolo
                         : mode == GameMode::Duo ? MatchType::MultiplayerTeam
                                                 : MatchType::LocalSolo;
  if (IsLocalMatch(type)) {
    PlayLocal(screens, MatchType::LocalSolo);
  } else {
    screens.Open(Matchmaking);
  }
  screens.Shared.Analytics.PlayButtonAttempt(type);
}

}  // namespace Skelder
