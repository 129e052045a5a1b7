#pragma once

#include "metagame/GiveRewards.h"
#include "services/IAnalytics.h"

namespace Skelder {

// Reports the characters and items that are new to the player.
inline void ReportUnlocked(IAnalytics& analytics, const EarnedRewards& earned) {
  for (const std::string& character : earned.NewCharacters) analytics.UnlockCharacter(character);
  for (const std::string& item : earned.NewItems) analytics.UnlockItem(item);
}

}  // namespace Skelder
