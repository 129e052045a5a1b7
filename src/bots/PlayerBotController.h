#pragma once

#include "core/GameBehaviour.h"

namespace Skelder {

// The brain of a bot, beside the components that it shares with every player. Disabling it stops the bot's
// decisions.
class PlayerBotController : public GameBehaviour {
protected:
  PlayerBotController() = default;
};

}  // namespace Skelder
