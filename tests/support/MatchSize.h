#pragma once

#include "core/GameConfig.h"
#include "core/GameCore.h"

namespace Skelder {

// Returns how many players a full match of this mode has, according to the content. The world must have a
// match.
inline size_t MatchSize(World& world, GameMode mode) {
  const RulesetData* rules = GameCore::Of(world).Match.GameConfig->GetRuleset(
      [mode](const RulesetData& ruleset) { return ruleset.GameMode == mode; });
  return static_cast<size_t>(rules->ServerConfigData.MaxPlayers());
}

}  // namespace Skelder
