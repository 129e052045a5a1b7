#include "debug/Register.h"
#include "engine/view/Register.h"
#include "ui/Screens.h"

namespace Skelder {
namespace {

struct TestersTest : ScreenTest {
  TestersTest() {
    AddViewComponents(Registry);
    AddDebugComponents(Registry);
    Raw.Files["objects/Boom.json"] = R"({"Name": "Boom"})";
    Raw.Files["objects/Stray.json"] = R"({"Name": "Stray", "VFX_Projectile_Tester": {"Duration": 0.1}})";
  }
  size_t Count(const std::string& name) {
    return static_cast<size_t>(std::ranges::count(Game.ActiveScene().Roots(), name,
                                                  [](const SceneObject* object) { return object->Name; }));
  }
};

TEST_F(TestersTest, AProjectileEndsWhereItHits) {
  const Ref<SceneObject> shot = &Show(R"({"Name": "Shot", "Children": [{"Name": "There"}],
      "VFX_Projectile_Tester": {"ProjectionTime": "Target", "Target": "There", "Hit": "Boom", "DestroyDelay": 0.5}})");
  Run(0.4);
  EXPECT_TRUE(shot);
  Run(0.2);
  EXPECT_FALSE(shot) << "it began at its target";
}

TEST_F(TestersTest, AGunShootsOnceInEachRound) {
  Show(R"({"Name": "Gun", "VFX_Gun_Tester":
      {"Projectile": "Stray", "Nozzle": "Nozzle", "CastDuration": 0.2, "LoopDuration": 0.6}, "Children": [{"Name": "Nozzle"}]})");
  Run(3);
  EXPECT_EQ(Count("Stray"), 4u) << "without a Hit they never end";
}

}  // namespace
}  // namespace Skelder
