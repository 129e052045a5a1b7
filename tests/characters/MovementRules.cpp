#include "characters/MovementRules.h"

#include <gtest/gtest.h>

#include "characters/Inertia.h"

namespace Skelder {
namespace {

TEST(MovementRulesTest, AdditionsChangeBothSpeeds) {
  struct Case {
    SpeedAdditions Additions;
    float Ground, Lake;
  };
  const Case cases[] = {{{}, 4.2f, 2},         {{2.1f}, 6.3f, 4.1f},        {{0, 0.5f}, 6.3f, 3},
                        {{0, -0.5f}, 2.1f, 1}, {{2.1f, 0.5f}, 9.45f, 5.1f}, {{-100}, 0.1f, 0.1f},
                        {{0, -1.5f}, 0, 0},    {{0, 0, 0.5f}, 6.3f, 2},     {{0, 0, 0, 0.5f}, 4.2f, 3}};
  for (const Case& c : cases) {
    EXPECT_NEAR(GroundSpeed(4.2f, c.Additions), c.Ground, 1e-5f);
    EXPECT_NEAR(LakeSpeed(2, c.Additions), c.Lake, 1e-5f);
  }
}

TEST(MovementRulesTest, ALateMoveRunsAtTheSpeedOfItsTick) {
  SpeedHistory history;
  for (int32_t tick = 0; tick <= 500; tick++) history.Record(Tick(tick), tick < 450 ? 4 : 6);
  history.Record(Tick(500), 9);
  EXPECT_EQ(history.At(Tick(449), 9), 4);
  EXPECT_EQ(history.At(Tick(450), 9), 6);
  EXPECT_EQ(history.At(Tick(500), 9), 6);
  EXPECT_EQ(history.At(Tick(501), 9), 9);
  EXPECT_EQ(history.At(Tick(380), 9), 9);
}

TEST(MovementRulesTest, MovesThatWereHeldUpCountButNotAWholeRest) {
  FairMoves moves;
  auto take = [&](int32_t from, int32_t to, int32_t now) {
    int32_t taken = 0;
    for (int32_t input = from; input <= to; input++) taken += moves.Take(Tick(input), Tick(now));
    return taken;
  };
  EXPECT_EQ(take(100, 100, 100), 1);
  EXPECT_EQ(take(100, 110, 110), 10) << "a gap on the line";
  EXPECT_EQ(take(111, 170, 170), 15) << "a second";
  EXPECT_EQ(take(111, 172, 172), 2);
}

TEST(MovementRulesTest, FacesItsDirection) {
  EXPECT_NEAR(YawOf({0, 1}), 0, 1e-4f);
  EXPECT_NEAR(YawOf({1, 0}), 90, 1e-4f);
  EXPECT_NEAR(YawOf({-1, 0}), -90, 1e-4f);
}

TEST(InertiaTest, BuildsUpFasterThanItDecaysAndHasALimit) {
  EXPECT_NEAR(NextInertia({0.05f, 0}, {}).x, 0.025f, 1e-6f);
  EXPECT_NEAR(NextInertia({0, 0}, {0.1f, 0}).x, 0.065f, 1e-6f);
  EXPECT_NEAR(NextInertia({0.3f, 0.3f}, {}).Length(), 0.12f, 1e-6f);
  EXPECT_NEAR(Slide({1, 0}, {0, 0}, {0.1f, 0}, 1).x, 0.7f, 1e-6f);
}

}  // namespace
}  // namespace Skelder
