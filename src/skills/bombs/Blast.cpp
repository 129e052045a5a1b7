#include "skills/bombs/Blast.h"

#include "characters/HitController.h"
#include "core/GameCore.h"
#include "engine/net/Network.h"
#include "engine/physics/Collider.h"
#include "skills/projectiles/Shot.h"

namespace Skelder {

void Blast::Explode(World& world, const std::function<void(SceneObject& struck, const HitData&)>& hit) const {
  SceneObject* maker = Network::Of(world).FindObject(Attacker.PlayerNetId);
  Tick seen = GameCore::Of(world).GameLoop->Tick() - HitController::DelayOf(maker);
  for (const auto& found : HitController::CheckHitColliders(world, {.Attacker = Attacker,
                                                                   .Position = Position,
                                                                   .Radius = Radius,
                                                                   .CheckTick = seen,
                                                                   .Walls = Walls})) {
    SceneObject& struck = found.HitCollider->GetObject();
    if (maker && AttackId)
      maker->Each<IProjectile>(
          [&](IProjectile& observer) { observer.ServerOnHit(*maker, struck, *AttackId); });
    hit(struck, {.AttackerId = Attacker.PlayerNetId,
                 .Damage = Damage,
                 .KnockBackForce = KnockBack,
                 .Direction = found.HitDir,
                 .HitPoint = found.HitPoint,
                 .SkillCategory = Category});
  }
}

void Blast::ShowOnScenery(World& world) const {
  Explode(world, [](SceneObject& struck, const HitData& hit) {
    if (!struck.Get<NetworkIdentity>()) ReceiveHit(struck, hit);
  });
}

}  // namespace Skelder
