#include "view/StageFixture.h"

namespace Skelder {
namespace {

struct ParticlesTest : StageTest {
  ParticleSystem& Add(const std::string& settings) {
    return *Show(R"({"Name": "Effect", "Position": [0, 0, 10], "ParticleSystem": {"Material": "Plain", )" +
                 settings + "}}")
                .Get<ParticleSystem>();
  }
};

TEST_F(ParticlesTest, ABurstFliesAndEnds) {
  ParticleSystem& burst =
      Add(R"("StartDelay": 0.1, "Bursts": [{"Count": 20}], "StartLifetime": 0.5, "Duration": 0.2)");
  int stopped = 0;
  burst.Stopped.ConnectForever([&] { stopped++; });
  AddCamera();
  Run(0.08);
  EXPECT_EQ(burst.Particles.size(), 0u);
  EXPECT_EQ(Seen("Eye").size(), 0u);
  Run(0.1);
  EXPECT_EQ(burst.Particles.size(), 20u);
  EXPECT_EQ(Seen("Eye").size(), 1u);
  EXPECT_EQ(burst.Shape()->Vertices.size(), 80u);
  Run(0.3);
  EXPECT_FALSE(burst.IsEmitting());
  EXPECT_TRUE(burst.IsPlaying());
  Run(0.3);
  EXPECT_FALSE(burst.IsAlive());
  EXPECT_EQ(stopped, 1);
  burst.Play();
  Run(0.2);
  EXPECT_EQ(burst.Particles.size(), 20u);
}

TEST_F(ParticlesTest, ARateHoldsUntilStoppedWithWhatLiesBelow) {
  ParticleSystem& fire = Add(R"("Loops": true, "Rate": 60, "StartLifetime": 0.5, "MaxParticles": 20)");
  SceneObject& smoke = Game.Create("Smoke", &fire.GetObject());
  auto& below = smoke.Add<ParticleSystem>();
  below.Loops = true;
  below.Rate = 20;
  Run(2);
  EXPECT_EQ(fire.Particles.size(), 20u);
  EXPECT_NEAR(static_cast<double>(below.Particles.size()), 20, 1);
  fire.Pause();
  Run(1);
  EXPECT_EQ(fire.Particles.size(), 20u);
  fire.Play();
  fire.Stop();
  Run(0.3);
  EXPECT_GT(below.Particles.size(), 0u);
  Run(0.8);
  EXPECT_FALSE(fire.IsAlive());
  EXPECT_FALSE(below.IsAlive());
}

// Measures the first positions of many particles.
TEST_F(ParticlesTest, TheyBeginWhereTheShapeSays) {
  ParticleSystem& ring = Add(R"("PlaysAtOnce": false, "StartSpeed": 2, "MaxParticles": 5000,
    "Emitter": {"Kind": "Circle", "Rotation": [90, 0, 0], "Radius": 3, "RadiusThickness": 0, "Arc": 90})");
  for (const Particle& particle : ring.Emit(500)) {
    Vec3 from = particle.Position - Vec3{0, 0, 10};
    EXPECT_NEAR(from.Length(), 3, 0.001f);
    EXPECT_NEAR(from.y, 0, 0.001f);
    EXPECT_GE(from.x, -0.001f);  // a quarter of the circle, from the right to the back
    EXPECT_GE(from.z, -0.001f);
    EXPECT_NEAR(Dot(particle.Velocity, from), 6, 0.001f);  // outwards
  }
  ring.Clear();
  ring.Emitter = {.Kind = EmitterKind::Cone, .Radius = 0.5f, .Angle = 30};
  for (const Particle& particle : ring.Emit(500))
    EXPECT_LT(AngleBetween(particle.Velocity, {0, 1, 0}), 30.1f);
}

TEST_F(ParticlesTest, LocalOnesMoveWithTheirObject) {
  ParticleSystem& free = Add(R"("Bursts": [{"Count": 1}], "StartSpeed": 0, "Emitter": {"Radius": 0})");
  ParticleSystem& bound =
      Add(R"("Bursts": [{"Count": 1}], "StartSpeed": 0, "Emitter": {"Radius": 0}, "IsLocal": true)");
  Run(0.1);
  for (ParticleSystem* system : {&free, &bound}) system->GetObject().SetPosition({5, 0, 10});
  Run(0.1);
  EXPECT_NEAR(free.Ball().first.x, 0, 0.01f);
  EXPECT_NEAR(bound.Ball().first.x, 5, 0.01f);
}

TEST_F(ParticlesTest, OnlyWhatMovesWhileItPlaysLeavesATrace) {
  ParticleSystem& trace = Add(R"("Loops": true, "RateOverDistance": 2, "StartLifetime": 60)");
  SceneObject& object = trace.GetObject();
  auto move = [&] { object.SetPosition(object.Position() + Vec3{10, 0, 0}); };
  Run(0.1);
  move();
  Run(0.1);
  EXPECT_EQ(trace.Particles.size(), 20u);
  object.SetActive(false);
  move();
  object.SetActive(true);
  Run(0.1);
  trace.Pause();
  Run(0.1);
  move();
  trace.Play();
  Run(0.1);
  EXPECT_EQ(trace.Particles.size(), 20u);
}

TEST_F(StageTest, ALineKeepsItsWidthAndATrailFades) {
  AddCamera().GetObject().SetPlace({0, 10, 0}, Quat::Euler({90, 0, 0}));
  SceneObject& line = Show(R"({"Name": "Line", "LineRenderer": {"Material": "Plain", "Width": 0.5,
    "Facing": "Ground", "Points": [[0, 0, 0], [2, 0, 0], [2, 0, 2]]}})");
  EXPECT_THAT(Seen("Eye"), testing::ElementsAre("Line"));
  Bounds bounds = line.Get<LineRenderer>()->Shape()->GetBounds();
  EXPECT_NEAR(bounds.Center.x + bounds.Extents.x, 2.25f, 0.01f);
  EXPECT_NEAR(bounds.Center.z - bounds.Extents.z, -0.25f, 0.01f);
  Game.Destroy(&line);

  SceneObject& ball = Show(R"({"Name": "Ball", "TrailRenderer": {"Material": "Plain", "Seconds": 0.5}})");
  for (int i = 0; i < 60; i++) {
    ball.SetPosition(ball.Position() + Vec3{0.05f, 0, 0});
    Run(1.0 / 60);
  }
  EXPECT_THAT(Seen("Eye"), testing::ElementsAre("Ball"));
  EXPECT_NEAR(ball.Get<TrailRenderer>()->Shape()->GetBounds().Extents.x * 2, 1.5f,
              0.15f);  // half a second of it
  Run(0.6);
  Seen("Eye");
  EXPECT_TRUE(ball.Get<TrailRenderer>()->Shape()->Indices.empty());
}

}  // namespace
}  // namespace Skelder
