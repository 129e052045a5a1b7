#pragma once

#include <array>
#include <cstdint>

#include "engine/Math.h"
#include "engine/Tick.h"

// How players move. The server and the predicting client use the same functions.
namespace Skelder {

// What skills, items and effects add to a player's speeds. Percentages are fractions; negative ones slow the
// player down.
struct SpeedAdditions {
  float AdditionalSpeed = 0;  // units per second, on land and in water
  float AdditionalSpeedPercentage = 0;
  float AdditionalGroundSpeedPercentage = 0;  // added to the percentage for both
  float AdditionalLakeSpeedPercentage = 0;

  void AddSpeed(const SpeedAdditions& other, float times = 1) {
    AdditionalSpeed += times * other.AdditionalSpeed;
    AdditionalSpeedPercentage += times * other.AdditionalSpeedPercentage;
    AdditionalGroundSpeedPercentage += times * other.AdditionalGroundSpeedPercentage;
    AdditionalLakeSpeedPercentage += times * other.AdditionalLakeSpeedPercentage;
  }
};
// At least 0: several slows together can stop a player, but not move it backwards.
float GroundSpeed(float baseSpeed, const SpeedAdditions& additions);
// Here the percentage for both is taken from the base speed alone.
float LakeSpeed(float baseSpeed, const SpeedAdditions& additions);

// Each input moves a player by one tick's distance. The length of `direction` is at most 1.
inline Vec2 MoveStep(Vec2 position, Vec2 direction, float speed) {
  return position + direction * (speed / 60);
}
// The angle of a player that looks in this direction: 0 is +y on the ground plane, 90 is +x.
float YawOf(Vec2 direction);

// Decides which moves the server accepts: one for each tick, in order, and none from long ago or from the
// future. So no cheat can move faster than its speed. Moves that were delayed by a bad connection are
// accepted later, but only a limited number.
class FairMoves {
public:
  bool Take(Tick input, Tick now);

private:
  static constexpr int32_t MostHeldUp = 15;
  Tick _lastInput{-1000}, _countedAt;
  int32_t _due = MostHeldUp;  // how many moves may still be accepted
};

// Returns the vector, shortened to `longest` if it is longer.
inline Vec2 Limited(Vec2 v, float longest) {
  float length = v.Length();
  return length > longest ? v * (longest / length) : v;
}

// Returns how many ticks ahead the server plans things that it and the player's client must do on the same
// tick.
Ticks LeadTicks(int32_t latencyTicks);

// The player's speed at the beginning of each of the last ticks. A move that arrives late uses the speed of
// its own tick.
class SpeedHistory {
public:
  // Only the first call in each tick counts.
  void Record(Tick now, float speed);
  // Returns `current` for a tick that is too old or in the future.
  float At(Tick tick, float current) const;

private:
  static constexpr int32_t Kept = 120;
  struct Entry {
    Tick At{-1};
    float Speed = 0;
  };
  std::array<Entry, 128> _entries;
  Tick _last{-1};
};

}  // namespace Skelder
