#include "skills/bombs/BombProjectileController.h"

#include "engine/CodeNeeds.h"
#include "engine/physics/Collider.h"
#include "skills/bombs/Blast.h"
#include "skills/bombs/Bombs.h"

namespace Skelder {

const Needs<BombProjectileController, Collider> needs;

void BombProjectileController::SetupBombProjectile(const Skelder::ProjectileProperties& properties,
                                                   float bombRadius) {
  Skelder::ProjectileProperties rolling = properties;
  rolling.FirstSpeed = 1.9f;
  SetupProjectile(rolling);
  _bombRadius = bombRadius;
}

// A client that comes near after the explosion shows nothing. A client with a slow connection still hears of
// the explosion from the server.
void BombProjectileController::StartCallback() {
  ProjectileController::StartCallback();
  if (!IsServer() && ProjectileProperties().HasEnded(Tick())) SetEnabled(false);
}

void BombProjectileController::EndOnServer() {
  constexpr float UnspawnDelay = 5;
  TellEnd();
  const Skelder::ProjectileProperties& bomb = ProjectileProperties();
  // Clients already show that the bomb has run into this player.
  const auto hit = [this](SceneObject& struck, const HitData& blast) {
    _hitPlayer == &struck ? ReceiveHit(struck, blast) : BlowController::ReceiveBlast(struck, blast);
  };
  Blast{.Attacker = bomb,
        .Position = GetObject().Position(),
        .Radius = _bombRadius,
        .Damage = bomb.Damage,
        .KnockBack = bomb.Knockback}
      .Explode(GetWorld(), hit);
  Get<Collider>()->SetEnabled(false);  // bots no longer have to avoid it
  UnspawnAfterDelay(UnspawnDelay);
}

void BombProjectileController::OnEndShown() {
  GetObject().Each<ITimeBomb>([](ITimeBomb& observer) { observer.OnExplode(); });
  if (!IsServer())
    Blast{.Attacker = ProjectileProperties(), .Position = GetObject().Position(), .Radius = _bombRadius}
        .ShowOnScenery(GetWorld());
}

void BombProjectileController::OnServerMissed() {
  ShowEnd();
  ProjectileController::OnServerMissed();
}

}  // namespace Skelder
