#include <array>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "characters/VisibilityController.h"
#include "core/Layers.h"
#include "engine/physics/CollisionSpace.h"
#include "match/GameplayHelper.h"
#include "net/TimeMachineTransformController.h"
#include "support/TestMatch.h"

namespace Skelder {
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

struct TargetingTest : testing::Test {
  TargetingTest() { Core.GameLoop->StartLoop(); }

  SceneObject& Make(Vec3 position, int layer = Layer::Player) {
    SceneObject& object = TheWorld.Create("target");
    object.SetPosition(position);
    object.SetLayer(layer);
    object.Add<Collider>();
    object.Add<VisibilityController>();
    object.Add<TimeMachineTransformController>();
    return object;
  }
  std::vector<SceneObject*> InAngle(SceneObject& player, Vec2 direction, float range, float angle,
                                    Tick tick) {
    std::array<Collider*, 20> found;
    size_t count = GameplayHelper::PlayersInAngle(player, direction, range, angle, tick, found);
    std::vector<SceneObject*> objects;
    for (size_t i = 0; i < count; i++) objects.push_back(&found[i]->GetObject());
    return objects;
  }

  TestMatch Match;
  World& TheWorld = Match.Server.TheWorld;
  GameCore& Core = Match.Server.Core();
};

TEST_F(TargetingTest, AConeTakesPlayersWhereTheyWereSeen) {
  SceneObject& player = Make({});
  SceneObject& inside = Make({3, 0, 2.9f});
  Make({3, 0, -3.3f});                // too far to the side
  Make({7, 0, 0});                    // too far away
  Make({3, 0, 0}, Layer::Droppable);  // isn't a player
  Match.Steps(5);
  Tick seen = Core.GameLoop->Tick();
  EXPECT_THAT(InAngle(player, {1, 0}, 5, 90, seen), ElementsAre(&inside));

  inside.SetPosition({-3, 0, 0});
  Match.Steps(5);
  EXPECT_THAT(InAngle(player, {1, 0}, 5, 90, seen), ElementsAre(&inside));
  EXPECT_THAT(InAngle(player, {1, 0}, 5, 90, Core.GameLoop->Tick()), ElementsAre());
}

TEST_F(TargetingTest, APastIsRememberedForFourSecondsAndServedForTwelveTicks) {
  SceneObject& runner = Make({});
  for (int i = 0; i < 300; i++) {
    runner.SetPosition(runner.Position() + Vec3{1, 0, 0});
    Match.Steps(1);
  }
  auto& past = *runner.Get<TimeMachineTransformController>();
  Tick now = Core.GameLoop->Tick();
  auto at = [&](Tick tick, bool forced) { return 300 - past.PositionAt(tick, forced).x; };
  EXPECT_EQ(at(now, false), 0);
  EXPECT_EQ(at(now - Ticks(5), false), 5);
  EXPECT_EQ(at(now - Ticks(20), false), 12);
  EXPECT_EQ(at(now - Ticks(20), true), 20);
  EXPECT_EQ(at(now - Ticks(1000), true), 240);
  EXPECT_EQ(at(now + Ticks(5), true), 0);
}

TEST_F(TargetingTest, OnlyWhatIsSeenIsAimedAt) {
  SceneObject& player = Make({});
  SceneObject& near = Make({5, 0, 1});
  SceneObject& walled = Make({5, 0, -0.5f});
  SceneObject& item = Make({0, 0, 3}, Layer::Droppable);
  SceneObject& wall = TheWorld.Create("wall");
  wall.SetPosition({3, 0, -0.5f});
  wall.SetLayer(Layer::ObstacleBombPass);
  wall.Add<Collider>().SetBox({0.5f, 1});
  Match.Steps(1);

  auto targets = CollisionSpace::Of(TheWorld).Overlap({}, 10, MaskOf(Layer::Player));
  Tick seen = Core.GameLoop->Tick();
  auto aim = [&](float range, float angle) {
    return GameplayHelper::GetClosestVisiblePlayerByAngle(player, {1, 0}, range, targets, angle, seen);
  };
  EXPECT_EQ(aim(10, 60), &near) << "the other one stands behind a wall";
  EXPECT_EQ(aim(10, 10), nullptr);
  EXPECT_EQ(aim(4, 60), nullptr);
  near.SetPosition({-5, 0, 1});
  Match.Steps(5);
  EXPECT_EQ(aim(10, 60), &near) << "that is where it was seen";

  auto& viewer = *player.Get<VisibilityController>();
  EXPECT_THAT(GameplayHelper::GetVisibleObjectsInRange(viewer, 8),
              UnorderedElementsAre(&player, &near, &walled, &item));
  near.Get<VisibilityController>()->InjectConfiguration({.Id = 7, .Type = VisibilityType::House});
  EXPECT_THAT(GameplayHelper::GetVisibleObjectsInRange(viewer, 8, MaskOf(Layer::Player)),
              UnorderedElementsAre(&player, &walled));
  EXPECT_EQ(aim(10, 60), nullptr);
}

}  // namespace
}  // namespace Skelder
