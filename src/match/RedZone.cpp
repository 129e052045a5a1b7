#include "match/RedZone.h"

#include <algorithm>

namespace Skelder {

RedZone::RedZone(const RedZoneData& data, Vec3 centre, bool changePosition, std::vector<Vec3> points)
    : _data(data),
      _total(data.TotalDurationTicks()),
      _phase1(data.Phase1DurationTicks()),
      _phase2(data.Phase2DurationTicks()),
      _changePosition(changePosition),
      _points(std::move(points)),
      _position(centre),
      _newCenter(centre) {}

bool RedZone::IsPositionSafe(Vec3 position, float borderWidth) const {
  const float radius = std::max(0.f, _radius - borderWidth);
  return (position - _position).SqrLength() < radius * radius;
}

void RedZone::Update(Ticks sinceStart) {
  auto share = [&](Ticks ticks) {
    return static_cast<float>(ticks.Count) / static_cast<float>(_total.Count);
  };
  const float now = share(sinceStart);
  const auto startDamage = static_cast<float>(_data.StartDamage),
             endDamage = static_cast<float>(_data.EndDamage);
  _damage = RoundHalfEven(startDamage + (endDamage - startDamage) * Clamp01(now * now));

  const auto first = static_cast<float>(_data.InitialRadius), last = static_cast<float>(_data.FinalRadius);
  const auto middle = static_cast<float>(_data.Phase2Radius);
  const float before = _radius;
  if (sinceStart < _phase1) {
    _radius = first;
    return;
  }
  // Each phase begins fast and slows down. After the end, the zone keeps its last radius.
  const auto slowingDown = [&](Ticks from, float to, float rate) {
    return std::min(1.f, std::pow((now - share(from)) / (to - share(from)), 1 / rate));
  };
  if (sinceStart < _phase2) {
    _radius =
        first + (middle - first) * slowingDown(_phase1, share(_phase2), _data.Phase2SpeedInterpolationRate);
  } else {
    _radius = middle + (last - middle) * slowingDown(_phase2, 1, _data.Phase3SpeedInterpolationRate);
  }
  if (first - _radius >= _data.PercentToStartChangingPosition * (first - last)) MoveCentre(before - _radius);
}

// The centre moves by less than the radius shrinks, so that each circle lies inside the one before it.
void RedZone::MoveCentre(float speed) {
  if (!_changePosition || _radius < MinimumRadius) return;
  const Vec3 way = _newCenter - _position;
  const float distance = way.Length();
  if (distance < 0.1f) return ChangeNewCenter();
  _position += way * (std::min(0.8f * speed, distance) / distance);
}

void RedZone::ChangeNewCenter() {
  const float reach = _radius * _data.NewPositionRangeRadius;
  auto next = std::ranges::find_if(_points, [&](Vec3 point) { return Distance(point, _position) < reach; });
  if (next == _points.end()) {
    _changePosition = false;
    return;
  }
  _newCenter = *next;
  _points.erase(next);
}

}  // namespace Skelder
