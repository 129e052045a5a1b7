#pragma once

#include "skills/projectiles/ProjectileController.h"

namespace Skelder {

// A rolling bomb. It moves like a shot and explodes where it ends. A player that it runs into is hit by both
// the bomb and its explosion.
class BombProjectileController final : public ProjectileController {
public:
  // Server only, before the object is spawned.
  void SetupBombProjectile(const Skelder::ProjectileProperties& properties, float bombRadius);
  float BombRadius() const { return _bombRadius; }

protected:
  void StartCallback() override;
  void EndOnServer() override;
  void OnEndShown() override;
  void OnServerMissed() override;

private:
  Synced<float> _bombRadius{this};
};

}  // namespace Skelder
