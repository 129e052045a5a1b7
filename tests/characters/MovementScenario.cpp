#include "Players.h"

namespace Skelder {
namespace {

TEST_F(PlayersTest, Walk) {
  Wire.Weather = {0.05, 0.005, 0.02};
  Participant& a = Join({0, 0, 0});
  Participant& b = Join({3, 0, 0});
  SceneObject& own = a.Net().Client.LocalPlayer()->GetObject();
  auto* netA = a.Net().Client.LocalPlayer();
  SceneObject* onServer = Server.Net().FindObject(netA->Id());
  SceneObject* onB = b.Net().FindObject(netA->Id());
  ASSERT_TRUE(onServer && onB);
  Random random(3);
  SceneObject& own2 = b.Net().Client.LocalPlayer()->GetObject();
  auto steer = [&](SceneObject& o) { Vec2 c = Vec2{random.Range(-2.f, 2.f), random.Range(-2.f, 2.f)} - ToVector2(o.Position()); o.Get<Steering>()->Direction = random.Value() < 0.2f ? Vec2{} : c.Normalized(); };
  float greatestOwn = 0, greatestOther = 0;
  for (int i = 0; i < 36000; i++) {
    if (i == 3000) onServer->Each<IIce>([](IIce& ice) { ice.OnEnterIce(); });
    if (i == 20000) onServer->Each<IIce>([](IIce& ice) { ice.OnExitIce(); });
    if (i % 30 == 0) steer(own);
    if (i % 30 == 13) steer(own2);
    Vec3 before = own.Position(), beforeB = onB->Position();
    Steps(1);
    float stepOwn = Distance(before, own.Position()), stepOther = Distance(beforeB, onB->Position());
    if (stepOwn > 0.2f || stepOther > 0.2f) printf("%d own %.3f other %.3f lerp %d  dist %.2f\n", i, stepOwn, stepOther, b.Core().GameLoop->Lerp(), Distance(own.Position(), a.Net().FindObject(b.Net().Client.LocalPlayer()->Id())->Position()));
    greatestOwn = std::max(greatestOwn, stepOwn);
    greatestOther = std::max(greatestOther, stepOther);
    if (i < 300 && i % 20 == 0)
      printf("%4d own %.2f %.2f server %.2f %.2f other %.2f %.2f  tick %d %d lerp %d\n", i, own.Position().x, own.Position().z, onServer->Position().x, onServer->Position().z, onB->Position().x, onB->Position().z,
       a.Core().GameLoop->Tick().Value, Server.Core().GameLoop->Tick().Value, b.Core().GameLoop->Lerp());
  }
  own.Get<Steering>()->Direction = {};
  Steps(200);
  printf("greatest own %f other %f; end own %.2f server %.2f other %.2f\n", greatestOwn, greatestOther, own.Position().x, onServer->Position().x, onB->Position().x);
}

}  // namespace
}  // namespace Skelder
