#pragma once

#include <cstdint>

#include "engine/Math.h"
#include "engine/Tick.h"

namespace Skelder {

class ByteReader;
class ByteWriter;

// Where a player was at a tick: the form in which movement is sent, compared and shown. The server takes it
// at the start of a tick, so it holds the position reached at the end of the tick before.
struct PlayerState {
  PlayerState() = default;
  PlayerState(Vec2 position, float angle, Skelder::Tick tick, Skelder::Tick lastTickInput, bool isMoving);

  Vec2 Position;    // on the ground plane
  float Angle = 0;  // yaw in degrees, 0 to 360
  Skelder::Tick Tick;
  bool IsMoving = false;

  // Whether both were reached by the same last input. Seven bits of its tick travel: enough for states that
  // are less than two seconds apart.
  bool HasSameInput(const PlayerState& other) const { return _lastTickInput == other._lastTickInput; }

  // Position and angle between two states, the angle by the shorter way.
  static PlayerState Interpolate(const PlayerState& from, const PlayerState& to, float factor);
  // The state at a tick between those of two states.
  static PlayerState InterpolateWithTick(const PlayerState& from, const PlayerState& to, Skelder::Tick tick);

  // 12 bytes; the angle in 255 steps.
  void WriteTo(ByteWriter& writer) const;
  void ReadFrom(ByteReader& reader);

private:
  uint8_t _lastTickInput = 0;
};

// A yaw as states keep it, from 0 to 360.
float WrapAngle(float degrees);

}  // namespace Skelder
