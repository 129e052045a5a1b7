#include "ArenaFixture.h"
#include "match/CollisionTriggerController.h"

namespace Skelder {
namespace {

using testing::ElementsAre;

struct CollisionTriggerTest : ArenaFixture {
  CollisionTriggerTest() {
    Core.GameLoop->StartLoop();
    SceneObject& trap = Make("trap", {});
    trap.Add<Collider>().SetCircle(1).SetTrigger(true);
    trap.Add<Collider>().SetCircle(2).SetTrigger(true);
    Tracker = &trap.Add<CollisionTriggerController>();
    Enters =
        Tracker->OnCollisionTriggerEnter.Connect([this](SceneObject& o) { Log.push_back("+" + o.Name); });
    Exits = Tracker->OnCollisionTriggerExit.Connect([this](SceneObject& o) { Log.push_back("-" + o.Name); });
  }
  std::vector<std::string> Take() { return std::exchange(Log, {}); }
  std::vector<CollisionTriggerController::CollisionData> Inside() {
    return Tracker->GetAllInsideColliders(AllLayers);
  }

  CollisionTriggerController* Tracker;
  std::vector<std::string> Log;
  Connection Enters, Exits;
};

TEST_F(CollisionTriggerTest, SeveralContactsEnterOnceAndLeaveOnce) {
  SceneObject& player = MakePlayer({1.8f, 0, 0});
  Collider& collider = *player.Get<Collider>();
  Steps(1);
  EXPECT_EQ(Tracker->CollidingCount(collider), 1);
  player.SetPosition({1, 0, 0});
  Steps(1);
  EXPECT_EQ(Tracker->CollidingCount(collider), 2);
  player.SetPosition({1.8f, 0, 0});
  Steps(1);
  EXPECT_THAT(Take(), ElementsAre("+player"));
  player.SetPosition({5, 0, 0});
  Steps(1);
  EXPECT_THAT(Take(), ElementsAre("-player"));
  EXPECT_FALSE(Tracker->HasAnyColliderInside());
}

TEST_F(CollisionTriggerTest, ResettingStartsItsTimeAnew) {
  SceneObject& player = MakePlayer({});
  Steps(10);
  Tick entered = Inside().at(0).Tick;
  EXPECT_LT(entered, Core.GameLoop->Tick());
  Take();
  Tracker->ResetCollider(*player.Get<Collider>());
  EXPECT_THAT(Take(), ElementsAre("-player", "+player"));
  EXPECT_EQ(Inside().at(0).Tick, Core.GameLoop->Tick());
}

TEST_F(CollisionTriggerTest, TheDisabledLeaveAtOnceAndDestroyedCollidersWithoutAWord) {
  SceneObject& sleeper = MakePlayer({});
  SceneObject& body = MakePlayer({0.1f, 0, 0});
  body.Name = "body";
  Steps(1);
  Take();
  sleeper.SetActive(false);
  EXPECT_THAT(Take(), ElementsAre("-player"));

  TheWorld.Destroy(body.Get<Collider>());
  EXPECT_TRUE(Inside().empty());
  sleeper.SetActive(true);
  Steps(1);
  sleeper.SetActive(false);
  EXPECT_FALSE(Tracker->HasAnyColliderInside()) << "the next one made it forget the body";
  EXPECT_THAT(Take(), ElementsAre("+player", "-player"));
}

TEST_F(CollisionTriggerTest, TellsWhoIsInsideByLayerAsFarAsThereIsRoom) {
  for (int i = 0; i < 5; i++) MakePlayer({0.2f * static_cast<float>(i), 0, 0});
  Make("item", {}, Layer::Droppable).Add<Collider>().SetTrigger(true);
  Steps(1);
  std::array<CollisionTriggerController::CollisionData, 2> room;
  EXPECT_EQ(Tracker->GetAllInsiderColliderNonAlloc(room, MaskOf(Layer::Player)), 2u);
  EXPECT_EQ(Inside().size(), 6u);
  EXPECT_EQ(Tracker->GetAllInsideColliders(MaskOf(Layer::Player)).size(), 5u);
}

TEST_F(CollisionTriggerTest, AReporterTellsAnotherObject) {
  SceneObject& target = Make("building", {20, 0, 0});
  auto& tracker = target.Add<CollisionTriggerController>();
  SceneObject& door = Make("door", {10, 0, 0});
  door.Add<Collider>().SetCircle(1).SetTrigger(true);
  door.Add<PhysicsReporter>().TargetObject = &target;
  SceneObject& player = MakePlayer({10, 0, 0});
  Steps(1);
  EXPECT_TRUE(tracker.IsColliding(*player.Get<Collider>()));
  player.SetPosition({});
  Steps(1);
  EXPECT_FALSE(tracker.HasAnyColliderInside());
}

}  // namespace
}  // namespace Skelder
