#pragma once

#include "skills/projectiles/ProjectileController.h"

namespace Skelder {

// A rolling bomb. It flies like a shot, and goes off where it ends. Whoever it runs into feels both the bomb
// and its blast.
class BombProjectileController final : public ProjectileController {
public:
  // Server, before it is spawned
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
