#include "characters/SimpleMovementState.h"

namespace Skelder {

namespace {
constexpr float Range = 200;

uint16_t Quantise(float units) {
  return Truncate<uint16_t>((units + Range) * 65535 / (2 * Range));
}
float Restore(uint16_t steps) {
  return static_cast<float>(steps) * (2 * Range) / 65535 - Range;
}
}  // namespace

SimpleMovementState::SimpleMovementState(Vec2 position, Skelder::Tick tick)
    : PositionX(Quantise(position.x)), PositionZ(Quantise(position.y)), Tick(tick) {}

Vec2 SimpleMovementState::Position() const {
  return {Restore(PositionX), Restore(PositionZ)};
}

std::string SimpleMovementState::ToString() const {
  const Vec2 place = Position();
  return "SimpleMovementState Pos:(" + std::to_string(place.x) + " 0 " + std::to_string(place.y) + ")";
}

SimpleMovementState SimpleMovementState::InterpolateWithTick(const SimpleMovementState& from,
                                                             const SimpleMovementState& to,
                                                             Skelder::Tick tick) {
  float factor =
      static_cast<float>((tick - from.Tick).Count) / static_cast<float>((to.Tick - from.Tick).Count);
  return {Lerp(from.Position(), to.Position(), Clamp01(factor)), tick};
}

}  // namespace Skelder
