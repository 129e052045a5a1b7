#include "skills/projectiles/Flight.h"

#include <algorithm>
#include <cmath>

namespace Skelder {

namespace {
float Duration(const Flight& flight) {
  return std::ceil(flight.MaxDistance / flight.Speed);
}
}  // namespace

bool Flight::HasEnded(Skelder::Tick now) const {
  return static_cast<float>((now - SpawnTick).Count) >= Duration(*this) || Distance(now) >= MaxDistance;
}

float Flight::Distance(Skelder::Tick now) const {
  float whole = Duration(*this);
  float ticks = std::clamp(static_cast<float>((now - SpawnTick).Count), 0.f, whole);
  if (ticks == 0) return 0;
  float flown = Speed * ticks * (FirstSpeed - (FirstSpeed - 1) * ticks / whole);
  return std::min(flown, MaxDistance);
}

}  // namespace Skelder
