#pragma once

#include <vector>

#include "characters/PlayerState.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// One in each match: tells every client, each third tick, where the players are that it observes. Also how a
// client learns how far behind it is, and notices that the stream has stalled.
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
  int32_t _errorCounter = 0;  // steps in a row without a fresh snapshot
};

}  // namespace Skelder
