#pragma once

#include <cstdint>
#include <deque>
#include <optional>

#include "characters/PlayerState.h"

namespace Skelder {

// The path that a client has predicted for its own player, held against the server's snapshots. Each says
// anew what is left to close, and that is closed little by little.
class ReconciliationPath {
public:
  // After each collision step on which nothing pushed the player. `carried` is how far the ice has taken it
  // in all: that goes by ticks, on both sides alike, and not by inputs.
  void Record(const PlayerState& state, Vec2 carried = {}) { _lastStates.push_back({state, carried}); }

  // True when the player is so far off, or has been off for so long, that it has to be placed at the
  // snapshot.
  bool OnServerState(const PlayerState& server);

  // How far the player moves on this fixed step to close the error.
  Vec2 TakeCorrection();

private:
  struct Step {
    PlayerState State;
    Vec2 Carried;
  };
  std::optional<Vec2> DifferenceTo(const PlayerState& server) const;
  Vec2 CarriedUntil(Tick tick) const;

  std::deque<Step> _lastStates;  // oldest first
  Tick _lastServerTick;
  Vec2 _stateDiff;  // still to be closed
  int _snapshotsApart = 0;
};

}  // namespace Skelder
