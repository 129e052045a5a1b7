#pragma once

#include <string>

#include "engine/Fields.h"
#include "engine/Math.h"
#include "engine/Tick.h"

namespace Skelder {

// A position on the ground within 200 units of the origin, in 6 bytes. Positions further away are moved to
// that edge.
struct SimpleMovementState {
  SimpleMovementState() = default;
  SimpleMovementState(Vec2 position, Skelder::Tick tick);

  Vec2 Position() const;
  std::string ToString() const;  // for the log

  uint16_t PositionX = 0, PositionZ = 0;
  Skelder::Tick Tick;
  static constexpr auto Fields = FieldList(Field("PositionX", &SimpleMovementState::PositionX),
                                           Field("PositionZ", &SimpleMovementState::PositionZ),
                                           Field("Tick", &SimpleMovementState::Tick));
  bool operator==(const SimpleMovementState&) const = default;

  static SimpleMovementState InterpolateWithTick(const SimpleMovementState& from,
                                                 const SimpleMovementState& to, Skelder::Tick tick);
};

}  // namespace Skelder
