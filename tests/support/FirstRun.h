#pragma once

#include "screens/Matches.h"
#include "screens/Menus.h"

namespace Skelder {

// Skips the rest of a new player's first run, as if the lesson were over, and opens the main menu.
inline void SkipLesson(const ViewControllerFactory& screens) {
  using enum MetagameTutorialStepType;
  const SharedObjects& shared = screens.Shared;
  const MetagameTutorialStepType& step = shared.Clients.Caches.PlayerCache->TutorialStep;
  if (step >= MatchBot1) return;
  shared.Matches.CancelLocal();
  while (step < MatchBot1) shared.Clients.GetPlayerClient().CompleteTutorialStep();
  screens.Open(MainMenu);
}

}  // namespace Skelder
