#include <gtest/gtest.h>

#include "engine/World.h"
#include "presentation/aims/CircleRenderer.h"
#include "presentation/aims/FieldOfView.h"
#include "presentation/players/HealthBar.h"
#include "presentation/players/PlayerAppearance.h"

namespace Skelder {
namespace {

using enum VisibilityStatus;

TEST(PlayerAppearance, HidesWhomTheMainPlayerMayNotSee) {
  struct Case {
    const char* Who;
    PlayerFacts Facts;
    float Opacity;
  };
  for (const Case& c :
       {Case{"an opponent in the open", {.Status = Visible}, 1},
        Case{"one in the grass nearby", {.Status = PartiallyVisible}, 0.5f},
        Case{"one who hides", {.Status = Invisibile}, 0}, Case{"oneself", {.IsMain = true}, 1},
        Case{"oneself in the grass", {.IsMain = true, .Status = PartiallyVisible}, 0.75f},
        Case{"oneself, invisible", {.IsMain = true, .Status = Invisibile}, 0.4f},
        Case{"oneself in a barrel", {.IsMain = true, .Status = Visible, .IsInBarrel = true}, 0},
        Case{"a mate in a barrel",
             {.IsTeammate = true, .Status = PartiallyVisible, .IsInBarrel = true},
             0.5f}})
    EXPECT_EQ(AppearanceOf(c.Facts).Opacity, c.Opacity) << c.Who;
}

TEST(PlayerAppearance, TellsFriendFromFoeAndWhoNeedsHelp) {
  EXPECT_EQ(AppearanceOf({.IsMain = true, .IsTeammate = true}).Side, PlayerSide::Own);
  EXPECT_EQ(AppearanceOf({.IsTeammate = true, .IsMainsChild = true}).Side, PlayerSide::Own);
  EXPECT_EQ(AppearanceOf({}).Side, PlayerSide::Enemy);
  PlayerAppearance mate = AppearanceOf({.IsTeammate = true});
  EXPECT_TRUE(mate.Side == PlayerSide::Team && mate.ShowsAllyCircle && mate.ShowsPanel && !mate.NeedsHelp);

  PlayerAppearance downed = AppearanceOf({.IsTeammate = true, .IsOnGround = true, .IsSeenByShark = true});
  EXPECT_TRUE(downed.IsDown && downed.NeedsHelp);
  EXPECT_FALSE(AppearanceOf({.IsOnGround = true}).NeedsHelp) << "an enemy";
  EXPECT_FALSE(AppearanceOf({.IsMain = true, .IsTeammate = true}).ShowsAllyCircle) << "only mates have one";
  EXPECT_FALSE(AppearanceOf({.HasWon = true}).ShowsPanel) << "the match is over";
  EXPECT_FALSE(downed.ShowsAllyCircle || downed.ShowsPanel);
  EXPECT_TRUE(downed.Warnings.empty());
  // A dead player also has 0 health.
  PlayerAppearance dead = AppearanceOf({.IsTeammate = true, .IsOnGround = true, .IsReallyDead = true});
  EXPECT_TRUE(dead.IsDead);
  EXPECT_FALSE(dead.IsDown || dead.NeedsHelp || dead.ShowsThroughWalls);
}

TEST(PlayerAppearance, WarnsPlayersWhomSpecialSightsFind) {
  using enum WarningImageType;
  const auto warnings = [](const PlayerFacts& facts) { return AppearanceOf(facts).Warnings; };
  using Pictures = std::set<WarningImageType>;
  EXPECT_EQ(warnings({}), Pictures());
  EXPECT_EQ(warnings({.IsSeenByShark = true, .IsSeenByGiraffe = true}), Pictures{SHARK_DANGER});
  EXPECT_EQ(warnings({.IsSeenByGiraffe = true}), Pictures{GIRAFFE_SPECIAL});
  EXPECT_EQ(warnings({.IsSeenInvisible = true}), Pictures{CHAMELEON_EYE});
  EXPECT_EQ(warnings({.IsAnyonesChild = true, .IsSeenByShark = true}), Pictures()) << "its mother steers it";
}

TEST(HealthBar, IsLongerForWhoeverIsStronger) {
  EXPECT_FLOAT_EQ(ShapeHealthBar(-1, 650, 1).Length, 0.8f);
  EXPECT_FLOAT_EQ(ShapeHealthBar(-1, 2000, 1).Length, 1.4f);
  EXPECT_GT(ShapeHealthBar(5, 1200, 1).Divisions, ShapeHealthBar(1, 1200, 1).Divisions);
  EXPECT_FLOAT_EQ(FilledShare(0, 1000), 0.1f);
  EXPECT_FLOAT_EQ(FilledShare(1000, 1000), 1);
  // A shield first fills the missing part of the health bar.
  EXPECT_EQ(ShieldExcess(300, 600, 100, 0.1f), 0);
  EXPECT_FLOAT_EQ(ShieldExcess(300, 1000, 100, 0.1f), 30);
}

TEST(FieldOfView, EndsAtWhatStandsInTheWay) {
  auto reachOf = [](const std::vector<Vec2>& seen, Vec2 way) {
    float reach = 0;
    for (Vec2 corner : seen)
      if (Dot(corner.Normalized(), way) > 0.999f) reach = std::max(reach, corner.Length());
    return reach;
  };
  std::vector<Vec2> wall{{-1, 2}, {1, 2}, {1, 3}, {-1, 3}};
  std::vector<Vec2> seen = SeenWithin(5, {wall});
  EXPECT_NEAR(reachOf(seen, {0, 1}), 2, 0.05f);
  EXPECT_NEAR(reachOf(seen, {0, -1}), 5, 0.05f);
  EXPECT_NEAR(reachOf(seen, {1, 0}), 5, 0.05f);

  World world;
  auto& circle = world.Create("Circle").Add<CircleRenderer>();
  circle.SetupCircleSize(5, 0);
  const auto drawn = [&] {
    std::vector<Vec2> corners;
    for (const MeshVertex& corner : circle.Shape()->Vertices)
      corners.push_back(ToVector2(corner.Position) * circle.Radius());
    return corners;
  };
  circle.SetupOutline({});
  const std::vector<Vec2> whole = drawn();
  for (int i = 0; i < 2; i++) {
    circle.SetupOutline(seen);
    EXPECT_NEAR(reachOf(drawn(), {0, 1}), 2, 0.05f) << "a circle on the ground ends there, too";
    EXPECT_NEAR(reachOf(drawn(), {0, -1}), 5, 0.05f);
    EXPECT_EQ(drawn().size(), seen.size() + 1) << "the middle, and nothing of a former outline";
  }
  circle.SetupOutline({});
  EXPECT_EQ(drawn(), whole);
}

}  // namespace
}  // namespace Skelder
