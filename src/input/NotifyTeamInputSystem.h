#pragma once

#include "input/GameInputSystem.h"
#include "input/GameInputs.h"

namespace Skelder {

// Marks the place that a player points out to its team, in place of the one before.
class NotifyTeamInputSystem final : public GameInputSystemFor<NotifyTeamInput> {
public:
  using GameInputSystemFor::GameInputSystemFor;

protected:
  void ExecutePosNotify() override;
};

}  // namespace Skelder
