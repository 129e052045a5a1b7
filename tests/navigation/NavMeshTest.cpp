#include <gmock/gmock.h>

#include "engine/navigation/NavMesh.h"
#include "engine/navigation/Navigation.h"

namespace Skelder {
namespace {

TEST(NavMeshTest, WalksAroundWalls) {
  NavMesh mesh({{-100, -100}, {100, 100}}, {{{{-5, -50}, {5, -50}, {5, 50}, {-5, 50}}}});
  std::vector<Vec3> corners;
  ASSERT_TRUE(mesh.FindPath({-20, 0, 1}, {20, 0, 1}, corners));
  EXPECT_EQ(corners.front(), (Vec3{-20, 0, 1}));
  EXPECT_EQ(corners.back(), (Vec3{20, 0, 1}));
  float length = 0;
  for (size_t i = 1; i < corners.size(); i++) length += Distance(corners[i - 1], corners[i]);
  EXPECT_NEAR(length, 114, 6);
}

}  // namespace
}  // namespace Skelder
