#pragma once

#include "input/GameInputSystem.h"
#include "input/GameInputs.h"

namespace Skelder {

// Marks a place for the player's team. The player's previous mark disappears.
class NotifyTeamInputSystem final : public GameInputSystemFor<NotifyTeamInput> {
public:
  using GameInputSystemFor::GameInputSystemFor;

protected:
  void ExecutePosNotify() override;
};

}  // namespace Skelder
