#include <gtest/gtest.h>

#include "arena/DeadEnds.h"
#include "engine/navigation/NavMesh.h"

namespace Skelder {
namespace {

std::vector<Vec2> Box(float x0, float y0, float x1, float y1) {
  return {{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}};
}

TEST(DeadEndsTest, ARoomWithOneDoorIsOneAndWithTwoIsNone) {
  std::vector<NavShape> walls{{Box(-11, -10, -9, 10)}, {Box(9, -10, 11, 10)}, {Box(-11, 9, 11, 11)}};
  walls.push_back({Box(-11, -11, -2, -9)});
  walls.push_back({Box(2, -11, 11, -9)});
  auto found = FindDeadEnds(NavMesh({{-60, -60}, {60, 60}}, walls), 60);
  ASSERT_EQ(found.size(), 1u);
  EXPECT_LT(found[0].Length(), 9);

  walls[2] = {Box(-11, 9, 5, 11)};
  EXPECT_TRUE(FindDeadEnds(NavMesh({{-60, -60}, {60, 60}}, walls), 60).empty());
}

}  // namespace
}  // namespace Skelder
