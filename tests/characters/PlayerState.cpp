#include "characters/PlayerState.h"

#include <gtest/gtest.h>

#include "characters/SimpleMovementState.h"
#include "engine/Bytes.h"

namespace Skelder {
namespace {

TEST(PlayerStateTest, TravelsInTwelveBytes) {
  PlayerState sent({1.5f, -2}, -90, Tick(70000), Tick(69990), true);
  Bytes bytes = ToBytes(sent);
  EXPECT_EQ(bytes.size(), 12u);
  auto received = ToValue<PlayerState>(bytes, Tick(70006));
  EXPECT_EQ(received.Position, sent.Position);
  EXPECT_NEAR(received.Angle, 270, 1.42f);
  EXPECT_EQ(received.Tick, sent.Tick);
  EXPECT_TRUE(received.IsMoving);
  EXPECT_TRUE(received.HasSameInput(sent));

  const std::pair<float, int> angles[] = {{0, 0}, {180, 127}, {359, 254}, {360, 255}, {370.7f, 7}};
  for (auto [angle, byte] : angles)
    EXPECT_EQ(ToBytes(PlayerState({}, angle, {}, {}, false))[8], byte) << angle;
}

TEST(PlayerStateTest, InterpolatesTheShorterWay) {
  PlayerState from({0, 0}, 350, Tick(100), {}, true), to({3, 0}, 20, Tick(103), {}, true);
  PlayerState between = PlayerState::InterpolateWithTick(from, to, Tick(101));
  EXPECT_NEAR(between.Position.x, 1, 1e-5f);
  EXPECT_NEAR(DeltaAngle(0, between.Angle), 0, 1e-3f);
  EXPECT_EQ(between.Tick, Tick(101));
}

TEST(SimpleMovementStateTest, HoldsWhatLiesBeyondItsRangeAtTheEdge) {
  const std::pair<float, uint16_t> cases[] = {{0, 32767}, {200, 65535}, {-200, 0}, {250, 65535}, {-1000, 0}};
  for (auto [units, steps] : cases) EXPECT_EQ(SimpleMovementState({units, 0}, {}).PositionX, steps) << units;
  EXPECT_NEAR(SimpleMovementState({-12.34f, 56.78f}, {}).Position().y, 56.78f, 0.007f);
}

}  // namespace
}  // namespace Skelder
