#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <utility>

#include "characters/PlayerState.h"

namespace Skelder {

// The path that a client has predicted for its own player, for comparison with the server's snapshots. Each
// snapshot gives a new error, which is corrected little by little.
class ReconciliationPath {
public:
  using IsWallBetween = std::function<bool(Vec2 from, Vec2 to)>;
  explicit ReconciliationPath(IsWallBetween isWallBetween) : _isWallBetween(std::move(isWallBetween)) {}

  // Must be called after each collision step. `carried` is how far the ice has moved the player in total.
  // Server and client calculate this by ticks and not by inputs, so it is left out of the comparison.
  void Record(const PlayerState& state, bool isPushed = false, Vec2 carried = {});

  // Returns true if the error is so large, or has lasted so long, that the player must be put at the
  // snapshot's position.
  bool OnServerState(const PlayerState& server);

  // Returns how far to move the player on this fixed step.
  Vec2 TakeCorrection();

private:
  struct Step {
    PlayerState State;
    Vec2 Carried;
    Vec2 Corrected;  // how far corrections have moved the player since then
  };
  const Step* StepFor(const PlayerState& server) const;
  void Compare(const Step& own, const PlayerState& server);
  Vec2 CarriedUntil(Tick tick) const;

  IsWallBetween _isWallBetween;
  std::deque<Step> _lastStates;  // the oldest first
  Tick _lastServerTick, _lastPush{-1};
  Vec2 _stateDiff;  // the error that hasn't been corrected yet
  // For how many snapshots in a row the two places have been apart, and with a wall between them
  int _snapshotsApart = 0, _snapshotsWalledOff = 0;
};

}  // namespace Skelder
