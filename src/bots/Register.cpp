/*
 * Adds three component types for bot areas and landing points to the given registry.
 */
#include "bots/setup/BotMarkers.h"
#include "engine/Template.h"
#include "match/MatchComponents.h"

namespace Skelder {

void RegisterBotComponents(ComponentRegistry& registry) {
  registry.Add<BotAreaPoint>();
  registry.Add<BotLandingPoint>();
  registry.Add<BotLandingPointsController>();
}

}  // namespace Skelder
