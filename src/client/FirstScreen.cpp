#include "client/FirstScreen.h"

#include "core/PlayerPreferences.h"
#include "screens/Menus.h"

namespace Skelder {

namespace {

// Half of the new players choose their first character. The others get a random one.
bool ChoosesCharacter(const SharedObjects& shared) {
  World& world = shared.Clients.Game;
  auto& player = world.Service<PlayerPreferences>();
  if (!player.AlreadySortedABSelectCharacter) {
    const bool getsOne = world.Effects.Range(0, 2) == 1;
    shared.Analytics.ABChoseRandomCharacter(getsOne);
    player.AlreadySortedABSelectCharacter = true;
    player.IsABSelectCharacter = !getsOne;
  }
  return player.IsABSelectCharacter;
}

void OpenFirstRun(const ViewControllerFactory& screens) {
  const MetagameClientFactory& clients = screens.Shared.Clients;
  const MetagameTutorialStepType& step = clients.Caches.PlayerCache->TutorialStep;
  if (step == MetagameTutorialStepType::SelectCharacterName) {
    if (ChoosesCharacter(screens.Shared)) return screens.Open(OnboardingSelectCharacter);
    clients.GetPlayerClient().CompleteTutorialStep();
  }
  screens.Open(step == MetagameTutorialStepType::Onboarding ? Onboarding : MainMenu);
}

}  // namespace

void OpenFirstScreen(const ViewControllerFactory& screens) {
  const MetagameClientFactory& clients = screens.Shared.Clients;
  if (clients.Caches.PlayerCache->Player->AccessToken() == AccountMarkers::Offline)
    return OpenFirstRun(screens);
  if (clients.MatchToRejoin.MatchId.empty()) return screens.Open(MainMenu);
  screens.Open(RejoinMatch, clients.MatchToRejoin);
}

}  // namespace Skelder
