#pragma once

#include <cstdint>
#include <deque>

#include "characters/PlayerState.h"

namespace Skelder {

// Decides where a client shows another player: between two snapshots of the server, a little in the past.
// Collisions that this client has calculated are mixed in, and gaps are closed smoothly.
class EntityInterpolation {
public:
  explicit EntityInterpolation(const PlayerState& current)
      : _serverStateBuffer{current}, _lastServerPosition(current.Position) {}

  void OnServerState(const PlayerState& state);
  void OnBeforePhysics(const PlayerState& current) { _lastBeforePhysics = current.Position; }
  void OnAfterPhysics(const PlayerState& current, int32_t lerp);

  // Return where to put the player on a fixed step, and in a rendered frame.
  PlayerState OnFixedStep(PlayerState current, Tick now, int32_t lerp);
  PlayerState OnFrame(PlayerState current);

  // Returns the server's state at a tick, or the newest one if the tick is later than that.
  PlayerState GetServerState(Tick tick) const;

private:
  struct Displacement {
    Tick At;
    Vec2 Moved;
  };
  Vec2 NotShownYet(Vec2 moved);
  Vec2 ErrorOf(const PlayerState& current, const PlayerState& server, Tick now) const;

  std::deque<PlayerState> _serverStateBuffer;  // sorted by tick
  std::deque<PlayerState> _clientStateBuffer;  // as this client has shown them
  std::deque<Displacement> _physicsDeltaBuffer;
  Vec2 _lastBeforePhysics;
  Vec2 _lastServerPosition;
  Vec2 _gap;           // a jump in the server's path that hasn't been closed yet
  Vec2 _currentError;  // an error that hasn't been corrected yet
  float _currentAngleError = 0;
  int _stepsHeldBack = 0;
};

}  // namespace Skelder
