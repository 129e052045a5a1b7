#pragma once

#include "core/GameBehaviour.h"

namespace Skelder {

// The brain of a bot, beside the components that it shares with every player. Disabling it stops the bot's
// decisions.
class PlayerBotController : public GameBehaviour {
public:
  // The match is decided. Bots in play have won it.
  virtual void OnMatchFinished() {}

protected:
  PlayerBotController() = default;
};

}  // namespace Skelder
