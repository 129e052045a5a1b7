#pragma once

#include <array>
#include <cstdint>

#include "engine/Math.h"
#include "engine/Tick.h"

// How players move: run alike by the server and by the client that predicts.
namespace Skelder {

// Skills, items and effects add these to a player's base speeds. Percentages are fractions; negative ones
// slow.
struct SpeedAdditions {
  float AdditionalSpeed = 0;  // units per second, on both
  float AdditionalSpeedPercentage = 0;
  float AdditionalGroundSpeedPercentage = 0;  // on top
  float AdditionalLakeSpeedPercentage = 0;

  void AddSpeed(const SpeedAdditions& other, float times = 1) {
    AdditionalSpeed += times * other.AdditionalSpeed;
    AdditionalSpeedPercentage += times * other.AdditionalSpeedPercentage;
    AdditionalGroundSpeedPercentage += times * other.AdditionalGroundSpeedPercentage;
    AdditionalLakeSpeedPercentage += times * other.AdditionalLakeSpeedPercentage;
  }
};
// Never below 0: slows that add up to more than the speed stop a player, they don't turn it round.
float GroundSpeed(float baseSpeed, const SpeedAdditions& additions);
// The common percentage is taken of the base speed alone here.
float LakeSpeed(float baseSpeed, const SpeedAdditions& additions);

// One input moves a player by a tick's way in its direction, which has a length of at most 1.
inline Vec2 MoveStep(Vec2 position, Vec2 direction, float speed) {
  return position + direction * (speed / 60);
}
// The yaw that faces along a direction: 0 is +y on the ground plane, 90 is +x.
float YawOf(Vec2 direction);

// Which of a player's moves the server takes: one for each tick, in order, none from long ago or from the
// future. So nobody is faster than his speed, however he stamps his moves. A bad line may hold some up: these
// are made up for, but not all that somebody may claim who has stood still.
class FairMoves {
public:
  bool Take(Tick input, Tick now);

private:
  static constexpr int32_t MostHeldUp = 15;
  Tick _lastInput{-1000}, _countedAt;
  int32_t _due = MostHeldUp;  // how many moves the ticks so far allow
};

// The vector itself when it is no longer than `longest`.
inline Vec2 Limited(Vec2 v, float longest) {
  float length = v.Length();
  return length > longest ? v * (longest / length) : v;
}

// How many ticks ahead the server schedules what it and the player's owner must do on the same tick.
Ticks LeadTicks(int32_t latencyTicks);

// The speed that was in force when each of the last ticks began: a move that arrives late runs at the speed
// of the tick it was made on.
class SpeedHistory {
public:
  // The first call of a tick counts.
  void Record(Tick now, float speed);
  // `current` for a tick that is too old or still to come.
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
