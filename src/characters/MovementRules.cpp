/*
 * Calculates speeds and angles, and decides which inputs count and which speed belongs to a tick.
 * The free functions keep no state, while FairMoves and SpeedHistory remember earlier ticks.
 */
#include "characters/MovementRules.h"

#include <algorithm>

namespace Skelder {

float GroundSpeed(float baseSpeed, const SpeedAdditions& additions) {
  float speed = std::max(0.1f, baseSpeed + additions.AdditionalSpeed);
  speed += speed * additions.AdditionalSpeedPercentage;
  // Base 4 with 1 added, 20% for both and 10% on the ground gives 5, then 6, then 6.6.
  return std::max(0.0f, speed + speed * additions.AdditionalGroundSpeedPercentage);
}

float LakeSpeed(float baseSpeed, const SpeedAdditions& additions) {
  float speed = std::max(0.1f, baseSpeed + additions.AdditionalSpeed);
  // With the same values this gives 5 + 0.8 = 5.8, not 6.
  speed += baseSpeed * additions.AdditionalSpeedPercentage;
  return std::max(0.0f, speed + speed * additions.AdditionalLakeSpeedPercentage);
}

float YawOf(Vec2 direction) {
  return std::atan2(direction.x, direction.y) * RadToDeg;
}

bool FairMoves::Take(Tick input, Tick now) {
  constexpr Ticks Oldest(60);
  constexpr Ticks ClocksDiffer(2);
  // Each tick that passes allows one more move, even if this input is refused: 2 left and 5 ticks
  // later makes 7, but never more than 15.
  _due = std::min(_due + (now - _countedAt).Count, MostHeldUp);
  _countedAt = now;
  if (_due == 0 || input <= _lastInput || input < now - Oldest || input > now + ClocksDiffer) return false;
  _due--;
  _lastInput = input;
  return true;
}

Ticks LeadTicks(int32_t latencyTicks) {
  return Ticks(std::clamp(latencyTicks, 3, 12));
}

void SpeedHistory::Record(Tick now, float speed) {
  _last = now;
  Entry& entry = _entries[static_cast<uint32_t>(now.Value) % _entries.size()];
  if (entry.At != now) entry = {now, speed};
}

float SpeedHistory::At(Tick tick, float current) const {
  const Entry& entry = _entries[static_cast<uint32_t>(tick.Value) % _entries.size()];
  // A slot is reused after 128 ticks, so its tick must match. If the last tick is 500, the oldest
  // one answered is 381.
  return entry.At == tick && tick > _last - Ticks(Kept) ? entry.Speed : current;
}

}  // namespace Skelder
