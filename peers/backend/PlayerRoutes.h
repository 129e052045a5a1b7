#pragma once

#include "PlayerCaches.h"
#include "PlayerStore.h"
#include "metagame/RouteHandlers.h"

namespace Skelder {

// What a handler is given: the player who asks, and what all of them share. The state is saved after the
// handler.
struct PlayerRequest {
  PlayerRecord& Record;
  PlayerCaches& State;
  Random& Draws;
  const std::map<std::string, std::string>& RoomsForPing;
  bool Cheats;
};

// All that a logged-in player can ask.
RouteHandlers<PlayerRequest> PlayerRoutes();

}  // namespace Skelder
