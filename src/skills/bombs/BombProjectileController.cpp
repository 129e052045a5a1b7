#include "skills/bombs/BombProjectileController.h"

#include "engine/physics/Collider.h"
#include "skills/bombs/Blast.h"
#include "skills/bombs/Bombs.h"

namespace Skelder {

void BombProjectileController::SetupBombProjectile(const Skelder::ProjectileProperties& properties,
                                                   float bombRadius) {
  Skelder::ProjectileProperties rolling = properties;
  rolling.FirstSpeed = 1.9f;
  SetupProjectile(rolling);
  _bombRadius = bombRadius;
}

// A client that comes by later sees nothing. One whose line was slow still hears from the server that the
// bomb has gone off.
void BombProjectileController::StartCallback() {
  ProjectileController::StartCallback();
  if (!IsServer() && ProjectileProperties().HasEnded(Tick())) SetEnabled(false);
}

void BombProjectileController::EndOnServer() {
  constexpr float UnspawnDelay = 5;
  TellEnd();
  const Skelder::ProjectileProperties& bomb = ProjectileProperties();
  Blast{.Attacker = bomb,
        .Position = GetObject().Position(),
        .Radius = _bombRadius,
        .Damage = bomb.Damage,
        .KnockBack = bomb.Knockback}
      .Explode(GetWorld());
  Get<Collider>()->SetEnabled(false);  // bots need not shun it any more
  UnspawnAfterDelay(UnspawnDelay);
}

void BombProjectileController::OnEndShown() {
  GetObject().Each<ITimeBomb>([](ITimeBomb& observer) { observer.OnExplode(); });
}

void BombProjectileController::OnServerMissed() {
  ShowEnd();
  ProjectileController::OnServerMissed();
}

}  // namespace Skelder
