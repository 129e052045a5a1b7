#pragma once

#include <cstdint>
#include <deque>

#include "characters/PlayerState.h"

namespace Skelder {

// Shows another player on a client: a little in the past, between the server's snapshots, with what the local
// collisions do to it blended in and any gap closed smoothly.
class EntityInterpolation {
public:
  explicit EntityInterpolation(const PlayerState& current)
      : _serverStateBuffer{current}, _lastServerPosition(current.Position) {}

  void OnServerState(const PlayerState& state);
  void OnBeforePhysics(const PlayerState& current) { _lastBeforePhysics = current.Position; }
  void OnAfterPhysics(const PlayerState& current, int32_t lerp);

  // Where the player is to be placed on a fixed step, and on a rendered frame.
  PlayerState OnFixedStep(PlayerState current, Tick now, int32_t lerp);
  PlayerState OnFrame(PlayerState current);

  // The server's state at a tick; the newest one beyond it.
  PlayerState GetServerState(Tick tick) const;

private:
  struct Displacement {
    Tick At;
    Vec2 Moved;
  };
  Vec2 NotShownYet(Vec2 moved);
  Vec2 ErrorOf(const PlayerState& current, const PlayerState& server, Tick now) const;

  std::deque<PlayerState> _serverStateBuffer;  // rising ticks
  std::deque<PlayerState> _clientStateBuffer;  // what was shown
  std::deque<Displacement> _physicsDeltaBuffer;
  Vec2 _lastBeforePhysics;
  Vec2 _lastServerPosition;
  Vec2 _gap;           // a jump of the server's path, still to be closed
  Vec2 _currentError;  // still to be blended in
  float _currentAngleError = 0;
  int _stepsHeldBack = 0;
};

}  // namespace Skelder
