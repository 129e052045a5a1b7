#include "characters/PlayerState.h"

#include "engine/Bytes.h"

namespace Skelder {

namespace {
constexpr int32_t InputBits = 127;
}  // namespace

float WrapAngle(float degrees) {
  if (degrees >= 0 && degrees <= 360) return degrees;
  float wrapped = std::fmod(degrees, 360.f);
  return wrapped < 0 ? wrapped + 360 : wrapped;
}

PlayerState::PlayerState(Vec2 position, float angle, Skelder::Tick tick, Skelder::Tick lastTickInput,
                         bool isMoving)
    : Position(position),
      Angle(WrapAngle(angle)),
      Tick(tick),
      IsMoving(isMoving),
      _lastTickInput(static_cast<uint8_t>(lastTickInput.Value & InputBits)) {}

PlayerState PlayerState::Interpolate(const PlayerState& from, const PlayerState& to, float factor) {
  factor = Clamp01(factor);
  PlayerState state;
  state.Position = Lerp(from.Position, to.Position, factor);
  state.Angle = WrapAngle(LerpAngle(from.Angle, to.Angle, factor));
  return state;
}

PlayerState PlayerState::InterpolateWithTick(const PlayerState& from, const PlayerState& to,
                                             Skelder::Tick tick) {
  float factor =
      static_cast<float>((tick - from.Tick).Count) / static_cast<float>((to.Tick - from.Tick).Count);
  PlayerState state = Interpolate(from, to, factor);
  state.Tick = tick;
  return state;
}

void PlayerState::WriteTo(ByteWriter& writer) const {
  writer.Float(Position.x);
  writer.Float(Position.y);
  writer.Byte(Truncate<uint8_t>(Angle / 360 * 255));
  writer.Int16(Tick.ToWire());
  writer.Byte(static_cast<uint8_t>(_lastTickInput << 1 | (IsMoving ? 1 : 0)));
}

void PlayerState::ReadFrom(ByteReader& reader) {
  Position = Read<Vec2>(reader);
  Angle = static_cast<float>(reader.Byte()) / 255 * 360;
  Tick = Tick::FromWire(reader.Int16(), reader.Now);
  uint8_t bits = reader.Byte();
  IsMoving = bits & 1;
  _lastTickInput = bits >> 1;
}

}  // namespace Skelder
