#include <gtest/gtest.h>

#include "Players.h"

namespace Skelder {
namespace {

TEST(MovementScenario, Walk) {
  TestMatch match;
  DefinePlayers(match);
  match.Wire.Weather = {0.05, 0.005, 0.02};
  auto& a = match.Join("a");
  match.NextPlayerAt = {3, 0, 0};
  auto& b = match.Join("b");
  SceneObject& own = *a.Player();
  SceneObject& onServer = match.PlayerOf(a);
  SceneObject& onB = match.Copy<PlayerController>(b, onServer)->GetObject();
  Random random(3);
  auto steer = [&](SceneObject& o) { Vec2 c = Vec2{random.Range(-2.f, 2.f), random.Range(-2.f, 2.f)} - ToVector2(o.Position()); o.Get<Steering>()->Direction = random.Value() < 0.2f ? Vec2{} : c.Normalized(); };
  float greatestOwn = 0, greatestOther = 0;
  for (int i = 0; i < 36000; i++) {
    if (i == 3000) onServer.Each<IIce>([](IIce& ice) { ice.OnEnterIce(); });
    if (i == 20000) onServer.Each<IIce>([](IIce& ice) { ice.OnExitIce(); });
    if (i % 30 == 0) steer(own);
    if (i % 30 == 13) steer(*b.Player());
    Vec3 before = own.Position(), beforeB = onB.Position();
    match.Steps(1);
    float stepOwn = Distance(before, own.Position()), stepOther = Distance(beforeB, onB.Position());
    if (stepOwn > 0.2f || stepOther > 0.2f) printf("%d own %.3f other %.3f lerp %d\n", i, stepOwn, stepOther, b.Core().GameLoop->Lerp());
    greatestOwn = std::max(greatestOwn, stepOwn);
    greatestOther = std::max(greatestOther, stepOther);
  }
  own.Get<Steering>()->Direction = {};
  match.Steps(200);
  printf("greatest own %f other %f; end own %.2f server %.2f other %.2f\n", greatestOwn, greatestOther, own.Position().x, onServer.Position().x, onB.Position().x);
}

}  // namespace
}  // namespace Skelder
