#include <gmock/gmock.h>

#include "engine/World.h"
#include "engine/physics/CollisionSpace.h"

namespace Skelder {
namespace {

TEST(Smoke, Works) {
  World world;
  auto& wall = world.Create("wall");
  wall.Add<Collider>().SetBox({10, 1});
  EXPECT_TRUE(CollisionSpace::Of(world).OverlapsAny({0, 0, 0}, 1));
}

}  // namespace
}  // namespace Skelder
