#pragma once

#include <vector>

#include "engine/view/Ribbon.h"
#include "presentation/BaseRendererController.h"
#include "skills/projectiles/ProjectileController.h"

namespace Skelder {

// Draws a shot. The picture starts at the weapon, even on a client that learns of the shot late, and glides
// from there to the shot's true path.
class ProjectileRenderer final : public BaseRenderer, public IGameFixedUpdateObserver {
public:
  // `tier` counts from 0, the strongest.
  void Setup(const ProjectileProperties& shot, int tier);
  // It is spent: its trail ends where it is.
  void Hide();
  // The same, with a puff where it ends; against something solid the puff flies back.
  void Miss(bool hasHit);

protected:
  void FixedUpdateLoop() override;

private:
  Ref<SceneObject> _normalProjectile, _uniqueProjectile, _freeze;
  std::vector<Ref<TrailRenderer>> _tiers;
  int32_t _waitTicksToShow = 1;  // or the model would flash up within its shooter

  Ref<SceneObject> _selected;
  Ref<TrailRenderer> _trail;
  Skelder::Tick _since;
  bool _isSpent = false;

public:
  static constexpr auto Fields =
      FieldList(Field("NormalProjectile", &ProjectileRenderer::_normalProjectile),
                Field("UniqueProjectile", &ProjectileRenderer::_uniqueProjectile),
                Field("Freeze", &ProjectileRenderer::_freeze), Field("Tiers", &ProjectileRenderer::_tiers),
                Field("WaitTicksToShow", &ProjectileRenderer::_waitTicksToShow));
};

}  // namespace Skelder
