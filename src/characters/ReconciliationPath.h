#pragma once

#include <cstdint>
#include <deque>
#include <optional>

#include "characters/PlayerState.h"

namespace Skelder {

// The path that a client has predicted for its own player, for comparison with the server's snapshots. Each
// snapshot gives a new error, which is corrected little by little.
class ReconciliationPath {
public:
  // Must be called after each collision step on which nothing pushed the player. `carried` is how far the ice
  // has moved the player in total. Server and client calculate this by ticks and not by inputs, so it is left
  // out of the comparison.
  void Record(const PlayerState& state, Vec2 carried = {}) { _lastStates.push_back({state, carried}); }

  // Returns true if the error is so large, or has lasted so long, that the player must be put at the
  // snapshot's position.
  bool OnServerState(const PlayerState& server);

  // Returns how far to move the player on this fixed step.
  Vec2 TakeCorrection();

private:
  struct Step {
    PlayerState State;
    Vec2 Carried;
  };
  std::optional<Vec2> DifferenceTo(const PlayerState& server) const;
  Vec2 CarriedUntil(Tick tick) const;

  std::deque<Step> _lastStates;  // the oldest first
  Tick _lastServerTick;
  Vec2 _stateDiff;  // the error that hasn't been corrected yet
  int _snapshotsApart = 0;
};

}  // namespace Skelder
