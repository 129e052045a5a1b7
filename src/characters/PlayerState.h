#pragma once

#include <cstdint>

#include "engine/Math.h"
#include "engine/Tick.h"

namespace Skelder {

class ByteReader;
class ByteWriter;

// A player's position and angle at a tick, in the form in which they are sent, compared and shown. The server
// makes it at the start of a tick, so it contains the position at the end of the tick before.
struct PlayerState {
  PlayerState() = default;
  PlayerState(Vec2 position, float angle, Skelder::Tick tick, Skelder::Tick lastTickInput, bool isMoving);

  Vec2 Position;    // on the ground plane
  float Angle = 0;  // in degrees, 0 to 360
  Skelder::Tick Tick;
  bool IsMoving = false;

  // True if the same input was the last one in both states. Only seven bits of the input's tick are sent, so
  // the states must be less than two seconds apart.
  bool HasSameInput(const PlayerState& other) const { return _lastTickInput == other._lastTickInput; }

  // Interpolates position and angle. The angle takes the shorter way.
  static PlayerState Interpolate(const PlayerState& from, const PlayerState& to, float factor);
  // Returns the state at a tick between the two states.
  static PlayerState InterpolateWithTick(const PlayerState& from, const PlayerState& to, Skelder::Tick tick);

  // Writes 12 bytes. The angle has 255 steps.
  void WriteTo(ByteWriter& writer) const;
  void ReadFrom(ByteReader& reader);

private:
  uint8_t _lastTickInput = 0;
};

// Returns the same angle between 0 and 360.
float WrapAngle(float degrees);

}  // namespace Skelder
