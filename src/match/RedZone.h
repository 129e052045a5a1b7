#pragma once

#include <vector>

#include "engine/Math.h"
#include "match/RedZoneData.h"

namespace Skelder {

// The circle of safety, tick by tick. Server and clients work it out from the same few values and get the
// same circle.
class RedZone {
public:
  // A smaller circle stays where it is.
  static constexpr float MinimumRadius = 30;

  RedZone() = default;
  // `points` are the places to which the centre may wander, in the order in which they are tried.
  RedZone(const RedZoneData& data, Vec3 centre, bool changePosition, std::vector<Vec3> points);

  // Once for each tick since the zone's start, in their order.
  void Update(Ticks sinceStart);

  float Radius() const { return _radius; }
  Vec3 Position() const { return _position; }
  int32_t Damage() const { return _damage; }  // of each hit outside
  bool IsPositionSafe(Vec3 position, float borderWidth = 0) const;

private:
  void MoveCentre(float shrunk, float speed);
  void ChangeNewCenter();

  RedZoneData _data;
  Ticks _total, _phase1, _phase2;
  bool _changePosition = false;
  std::vector<Vec3> _points;  // not used yet
  float _radius = 1'000'000;
  Vec3 _position, _newCenter;
  int32_t _damage = 0;
};

// Whether somebody who has been outside for so many ticks in a row is hit now. `delay` is how long the zone
// spares this player.
constexpr bool IsHitByRedZone(Ticks outside, Ticks delay, Ticks toGiveDamage) {
  const int32_t counted = outside.Count - delay.Count;
  return counted > 0 && counted % (toGiveDamage.Count + 1) == 0;
}

}  // namespace Skelder
