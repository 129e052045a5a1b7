#pragma once

#include <vector>

#include "characters/PlayerState.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// Sends each client the positions of the players that it sees, on every third tick. The client also learns
// from this how late it shows the match, and notices when no data arrives any more. There is one in each
// match.
class MovementSyncController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  struct SyncState {
    uint32_t PlayerNetId = 0;
    PlayerState State;
    static constexpr auto Fields =
        FieldList(Field("PlayerNetId", &SyncState::PlayerNetId), Field("State", &SyncState::State));
  };

protected:
  void FixedUpdateLoop() override;

private:
  struct Audience {
    NetworkConnection* Connection;
    std::vector<SyncState> States;
  };
  void SendStates();
  void DetectStall();
  void OnSyncPositions(const std::vector<SyncState>& states, Skelder::Tick tick, double time);

  TargetRpc<std::vector<SyncState>, Skelder::Tick, double> TargetRpcSyncPositions{
      this, "TargetRpcSyncPositions", &MovementSyncController::OnSyncPositions, Channel::Unreliable};

  int32_t _syncCounter = 0;

  Skelder::Tick _lastTickReceived{-1};
  int32_t _errorCounter = 0;  // fixed steps in a row without a new snapshot
  double _steppedAt = 0;      // when the client last took a step
};

}  // namespace Skelder
