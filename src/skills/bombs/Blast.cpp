#include "skills/bombs/Blast.h"

#include "characters/Hit.h"
#include "characters/HitController.h"
#include "core/GameCore.h"
#include "engine/net/Network.h"
#include "engine/physics/Collider.h"
#include "skills/projectiles/Shot.h"

namespace Skelder {

void Blast::Explode(World& world) const {
  SceneObject* maker = Network::Of(world).FindObject(Attacker.PlayerNetId);
  Tick seen = GameCore::Of(world).GameLoop->Tick() - HitController::DelayOf(maker);
  for (const auto& hit : HitController::CheckHitColliders(world, {.Attacker = Attacker,
                                                                 .Position = Position,
                                                                 .Radius = Radius,
                                                                 .CheckTick = seen,
                                                                 .Walls = Walls})) {
    SceneObject& struck = hit.HitCollider->GetObject();
    if (maker && AttackId)
      maker->Each<IProjectile>(
          [&](IProjectile& observer) { observer.ServerOnHit(*maker, struck, *AttackId); });
    ReceiveHit(struck, {.AttackerId = Attacker.PlayerNetId,
                        .Damage = Damage,
                        .KnockBackForce = KnockBack,
                        .Direction = hit.HitDir,
                        .HitPoint = hit.HitPoint,
                        .SkillCategory = Category});
  }
}

}  // namespace Skelder
