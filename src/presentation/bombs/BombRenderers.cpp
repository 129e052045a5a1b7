#include "presentation/bombs/BombRenderers.h"

#include "core/GameConfig.h"
#include "presentation/PassingEffect.h"
#include "presentation/ShaderConstants.h"
#include "presentation/bombs/Explosion.h"
#include "skills/bombs/BoomerangController.h"
#include "skills/bombs/TimeBombController.h"
#include "skills/projectiles/ProjectileController.h"

namespace Skelder {

namespace {

// The bomb looks as it did in the thrower's hands.
void ShowBomb(const GameBehaviour& shown, SceneObject& parent, SkillSubCategory kind, SkillRarity rarity) {
  const GameSkillsConfig& skills = shown.Core().Match.GameConfig->SkillsConfig;
  if (skills.HasSkillObject(SkillCategory::Bomb, kind))
    MakeSkillModel(skills.GetSkillObject(SkillCategory::Bomb, kind), rarity, parent);
}

}  // namespace

// A thrown bomb

void TimeBombRenderer::Setup(const TimeBombProperties& bomb) {
  constexpr float throwHeight = 1;
  _color = DamageColor(bomb.Damage);
  _circle->SetupCircleSize(bomb.Radius);
  ShowBomb(*this, *_model, bomb.SubCategory, bomb.Rarity);
  _bombObject->ThrowBomb(ToVector3(bomb.Origin, throwHeight), ToVector3(bomb.Target),
                         (bomb.ExplosionTick - bomb.SpawnTick).Seconds(),
                         (Tick() - bomb.SpawnTick).Seconds());
}

void TimeBombRenderer::Show(float burnt, bool isFriend) {
  const Color border = isFriend ? Color{1, 1, 1, 1} : Color{1, 0, 0, 1};
  _circle->SetupFillFactor(burnt);
  _circle->SetupCircleColor(_color.WithAlpha(0.7f * burnt * burnt),
                            border.WithAlpha((0.75f * burnt + 0.25f) / 2));
}

// A rolling one

void BombProjectileRenderer::Setup(const ProjectileProperties& bomb) {
  _color = DamageColor(bomb.Damage);
  _origin = _tail = ToVector3(bomb.Origin);
  ShowBomb(*this, *_model, bomb.SubCategory, bomb.Rarity);
  _facing = Quat::LookRotation(ToVector3(bomb.Dir));
  if (!_effect) return;
  _effect->StartColor = _color.WithAlpha(0.5f);
  _effect->Play();
}

void BombProjectileRenderer::FixedUpdateLoop() {
  constexpr float degreesAUnit = 160, fading = 0.9f, following = 0.8f, gone = 0.1f;
  constexpr Vec3 toMiddle{0, 0.36f, 0};  // from the ground to the middle of the bomb
  const Vec3 place = GetObject().Position();
  if (_isVisible) {
    const float rolled = Distance(place, _origin) * degreesAUnit;
    _bombObject->SetRotation(_facing * Quat::Euler({rolled, 0, 0}));
  } else {
    _lineOpacity *= fading;
    _tail = Skelder::Lerp(place, _tail, following);
    if (Distance(place, _tail) < gone) {
      _line->SetEnabled(false);
      return SetEnabled(false);
    }
  }
  _line->Points = {place + toMiddle, _tail + toMiddle};
  _line->ColorOverLength =
      Gradient({{0, _color.WithAlpha(_lineOpacity)}, {1, _color}}, {{0, _lineOpacity}, {1, 0}});
}

void BombProjectileRenderer::Hide() {
  _isVisible = false;
  if (_effect) _effect->Stop();
  _bombObject->SetActive(false);
}

void BombProjectileRenderer::ShowHitTargetEffect(Vec3 position) {
  ShowPassingEffect(GetWorld(), _hitEffect, position);
}

// A boomerang

// Clients only know its position on the ground, so the height is chosen here.
void BoomerangRenderer::Setup(const BoomerangProperties& thrown) {
  constexpr float height = 1;
  const Vec3 place = GetObject().Position();
  GetObject().SetPosition({place.x, height, place.z});
  const Color color = DamageColor(thrown.Damage);
  const GameSkillsConfig& skills = Core().Match.GameConfig->SkillsConfig;
  if (skills.HasSkillObject(SkillCategory::Boomerang, SkillSubCategory::Boomerang))
    PaintWeapon(*_model, skills.GetSkillObject(SkillCategory::Boomerang, SkillSubCategory::Boomerang)
                             .GetTextureFromRarity(thrown.SkillRarity));
  _model->Own.Set(ShaderConstants::OutlineColor, color);
  _trail->ColorOverLength = Gradient({{0, color}}, {{0, 1}, {1, 0}});
}

void BoomerangRenderer::ShowHitTargetEffect(Vec3 position) {
  position.y = GetObject().Position().y;
  ShowPassingEffect(GetWorld(), _hitEffect, position);
}

// Burning ground

void FireAreaRenderer::SetupFire(float radius, bool isLocalPlayer) {
  ParticleSystem& fire = isLocalPlayer ? *_blueFire : *_orangeFire;
  fire.Emitter.Radius = radius;
  fire.RateMultiplier = radius * radius;  // keeps the fire equally dense on a large area
  if (auto* ground = fire.GetObject().GetInChildren<CircleRenderer>()) ground->SetupCircleSize(radius);
  fire.GetObject().SetActive(true);
}

void FireAreaRenderer::StopFiring() {
  for (const auto& fire : {_blueFire, _orangeFire}) {
    fire->Stop();
    if (auto* ground = fire->GetObject().GetInChildren<CircleRenderer>()) ground->SetEnabled(false);
  }
}

}  // namespace Skelder
