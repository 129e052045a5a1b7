#include "presentation/aims/FieldOfView.h"

#include <algorithm>
#include <cmath>

#include "match/GeometryUtils.h"

namespace Skelder {

std::vector<Vec2> SeenWithin(float radius, const std::vector<std::vector<Vec2>>& obstacles) {
  constexpr int around = 48;
  std::vector<float> angles;
  for (int i = 0; i < around; i++) angles.push_back(-Pi + 2 * Pi * static_cast<float>(i) / around);
  // Look a little to both sides of each corner: on one side the view ends there, on the other it goes on.
  constexpr float beside = 1e-3f;
  for (const auto& obstacle : obstacles)
    for (Vec2 corner : obstacle)
      if (corner.Length() < radius)
        for (float off : {-beside, beside}) angles.push_back(std::atan2(corner.y, corner.x) + off);
  std::ranges::sort(angles);

  std::vector<Vec2> seen;
  for (float angle : angles) {
    Vec2 way{std::cos(angle), std::sin(angle)};
    float distance = radius;
    for (const auto& obstacle : obstacles)
      for (size_t i = 0; i < obstacle.size(); i++)
        if (Vec2 edge; GeometryUtils::LineSegmentsIntersection2D({}, way * radius, obstacle[i],
                                                                 obstacle[(i + 1) % obstacle.size()], edge))
          distance = std::min(distance, edge.Length());
    seen.push_back(way * distance);
  }
  return seen;
}

}  // namespace Skelder
