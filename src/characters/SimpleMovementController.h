#pragma once

#include <deque>

#include "characters/SimpleMovementState.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// For objects that only the server moves. Sends their position on every third tick on which they have moved.
// Clients show them a little in the past.
class SimpleMovementController final : public GameNetworkBehaviour,
                                       public IGameUpdateObserver,
                                       public IGameFixedUpdateObserver {
protected:
  void AwakeCallback() override;
  void StartCallback() override;
  void UpdateLoop() override;
  void FixedUpdateLoop() override;

private:
  SimpleMovementState GetCurrentState() const;
  void OnServerStateChange(const SimpleMovementState& state) { _serverStates.push_back(state); }

  Synced<SimpleMovementState> _state{this, &SimpleMovementController::OnServerStateChange};
  std::deque<SimpleMovementState> _serverStates;  // as received, the oldest first
  int32_t _tickIntervalCounter = 0;
};

}  // namespace Skelder
