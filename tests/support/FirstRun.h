#pragma once

#include "screens/Matches.h"
#include "screens/Menus.h"

namespace Skelder {

// Takes a new player from wherever the first run stands to the main menu, as if the first lesson were over.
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
