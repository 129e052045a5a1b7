#pragma once

#include <string>

#include "protocol/authenticate_player_answer.pb.h"

namespace protos {
class AuthenticatePlayerArgs;
}

namespace Skelder {

class Clock;
class MetagameConfigCollection;
class PlayerStore;
class Random;

struct Login {
  std::string PlayerId;  // "" if the backend doesn't know the device's token
  protos::AuthenticatePlayerAnswer Answer;
  bool AwaitsResult = false;  // of a match
};

// Returns the state of the player to whom the device's token belongs. A device without a token gets a new
// player, with the progress of its first run or as if it had finished the first run.
Login LogIn(const protos::AuthenticatePlayerArgs& args, const MetagameConfigCollection& config,
            const Clock& clock, PlayerStore& players, Random& draws);

}  // namespace Skelder
