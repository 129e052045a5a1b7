#include "presentation/projectiles/ProjectileRenderer.h"

#include <algorithm>

#include "presentation/PassingEffect.h"

namespace Skelder {

namespace {
constexpr Vec3 AboveItsObject{0, 0.75f, 0};  // about the height of the weapons
}

void ProjectileRenderer::Setup(const ProjectileProperties& shot, int tier) {
  SceneObject* flying = GetObject().Parent();
  Vec3 from = ToVector3(shot.Origin) - (flying ? flying->Position() : Vec3{});
  GetObject().SetLocalPosition({from.x, AboveItsObject.y, from.z});
  GetObject().SetRotation(Quat::LookRotation(ToVector3(shot.Dir)));
  _selected = shot.Rarity == SkillRarity::Unique && _uniqueProjectile ? _uniqueProjectile : _normalProjectile;
  for (SceneObject* model : {_normalProjectile.Get(), _uniqueProjectile.Get()})
    if (model) model->SetActive(false);
  if (_freeze) _freeze->SetActive(shot.HasSlow);
  size_t shown = std::min(static_cast<size_t>(std::max(0, tier)), _tiers.empty() ? 0 : _tiers.size() - 1);
  for (size_t i = 0; i < _tiers.size(); i++) _tiers[i]->GetObject().SetActive(i == shown);
  _trail = _tiers.empty() ? nullptr : _tiers[shown].Get();
  _since = Tick();
}

void ProjectileRenderer::FixedUpdateLoop() {
  if (_selected && !_isSpent && !_selected->IsActive() && Tick() - _since > Ticks(_waitTicksToShow))
    _selected->SetActive(true);
  GetObject().SetLocalPosition(Skelder::Lerp(GetObject().LocalPosition(), AboveItsObject, 0.15f));
}

void ProjectileRenderer::Hide() {
  _isSpent = true;
  if (_selected) _selected->SetActive(false);
  if (_freeze) _freeze->SetActive(false);
  if (_trail) _trail->Emitting = false;
}

// The client has usually hidden the shot before the server reports its end.
void ProjectileRenderer::Miss(bool hasHit) {
  Hide();
  GetObject().SetLocalPosition(AboveItsObject);
  Quat flight = GetObject().Rotation();
  ShowPassingEffect(GetWorld(), _missEffect, GetObject().Position(),
                    hasHit ? Quat::LookRotation(flight * Vec3{0, 0, -1}) : flight);
}

}  // namespace Skelder
