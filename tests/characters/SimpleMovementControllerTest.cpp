#include <gtest/gtest.h>

#include "characters/SimpleMovementController.h"
#include "support/TestMatch.h"

namespace Skelder {
namespace {

TEST(SimpleMovementControllerTest, AClientShowsTheWayOfAnObjectALittleLater) {
  TestMatch match;
  match.Define("Cart", [](SceneObject& object) { object.Add<SimpleMovementController>(); });
  auto& client = match.Join("fox");
  SceneObject& cart = match.Spawn("Cart");
  match.Steps(10);
  SceneObject& copy = match.Copy<SimpleMovementController>(client, cart)->GetObject();
  for (int step = 1; step <= 90; step++) {
    cart.SetPosition({0.1f * static_cast<float>(step), 0, 0});
    match.Steps(1);
    if (step <= 20) continue;
    EXPECT_NEAR(copy.Position().x, cart.Position().x - 0.6f, 0.11f) << step;
  }
  // While it rests, nothing is sent. It then starts without a jump.
  match.Seconds(2);
  EXPECT_NEAR(copy.Position().x, 9, 0.02f);
  float before = copy.Position().x;
  for (int step = 1; step <= 20; step++) {
    cart.SetPosition({9 + 0.1f * static_cast<float>(step), 0, 0});
    match.Steps(1);
    EXPECT_LT(copy.Position().x - before, 0.2f);
    before = copy.Position().x;
  }
}

}  // namespace
}  // namespace Skelder
