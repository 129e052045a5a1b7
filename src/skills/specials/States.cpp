#include "skills/specials/States.h"

#include <algorithm>

#include "characters/HealthController.h"
#include "characters/MainPlayerHolder.h"
#include "characters/MovementController.h"
#include "characters/SlowMovementApplier.h"
#include "characters/VisibilityController.h"
#include "characters/VisibilityInjectorController.h"
#include "core/Layers.h"
#include "engine/World.h"
#include "engine/physics/CollisionSpace.h"
#include "match/BiomeManager.h"
#include "match/GrassBiteController.h"
#include "skills/Owner.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

using enum NetworkDataType;

// Immunity

SpecialProperties ImmunityController::Shown(const SkillProfile& skill) const {
  return SpecialProperties("Immunity", DurationOf(skill).Seconds());
}

void ImmunityController::OnBegin(const SkillProfile&) {
  auto& movement = *Get<MovementController>();
  Keep(Get<HealthController>()->HoldInvincible());
  Keep(movement.HoldMovementLock(CurrentUse().At));
  Keep(movement.HoldKnockBackLock());
}

// Roar buff

void RoarBuffNetworkController::OnBegin(const SkillProfile& skill) {
  Keep(Get<HealthController>()->HoldInvincible());
  const float added = skill.Get<SlideAdditionalSpeed>();
  if (IsServer()) Keep(Get<MovementController>()->HoldSpeed({.AdditionalSpeed = added}));
}

// Eating a bush

bool GrassRecoveryController::CanBegin() const {
  return LastingSpecial::CanBegin() && IsBush(Core().BiomeManager->GetBiome(GetObject().Position()).Type);
}

void GrassRecoveryController::OnBegin(const SkillProfile&) {
  Keep(Get<MovementController>()->HoldMovementLock(CurrentUse().At));
  auto* bites = IsServer() ? GetWorld().FindFirst<GrassBiteController>() : nullptr;
  if (bites) bites->AddBite(ToVector2(GetObject().Position()));
}

void GrassRecoveryController::OnCompleted(const SkillProfile& skill) {
  auto& health = *Get<HealthController>();
  if (IsServer() && !health.IsFullHp())
    health.Heal(skill.Get<NetworkDataType::Heal>(), ChangeHealthOrigin::HealGrassRecovery);
}

// Invisibility

SpecialProperties InvisibilityController::Shown(const SkillProfile&) const {
  float radius = Get<VisibilityController>()->GetRawVisibilityRadius(VisibilityType::InvisibilitySpecial);
  return SpecialProperties("Invisibility", _animationCooldownInSeconds, -1, radius);
}

Ticks InvisibilityController::DurationOf(const SkillProfile& skill) const {
  return Ticks::RoundedUpFromMilliseconds(skill.Get<NetworkDataType::Duration>());
}

std::optional<Ticks> InvisibilityController::Cooldown(const SkillProfile& skill, Ticks lasted) const {
  return CooldownAfter(
      lasted, 1.5f, Ticks::RoundedFromMilliseconds(skill.Get<InvisibilitySpecialMinMillisecondsCooldown>()));
}

void InvisibilityController::AwakeCallback() {
  _hidden.Id = VisibilityInjectorController::GetNextId(GetWorld());
}

void InvisibilityController::FixedUpdateLoop() {
  LastingSpecial::FixedUpdateLoop();
  if (!IsActive()) {
    _hiding.Release();
  } else if (!_hiding && Tick() >= CurrentUse().At + TimeToFade()) {
    auto& visibility = *Get<VisibilityController>();
    visibility.InjectConfiguration(_hidden);
    _hiding =
        Hold(visibility, [id = _hidden.Id](VisibilityController& seen) { seen.RemoveConfiguration(id); });
  }
}

bool InvisibilityController::IsBeingSeenBySomeone() const {
  if (!IsActive()) return false;
  float radius = Get<VisibilityController>()->GetCurrentVisibilityRadius(VisibilityType::InvisibilitySpecial);
  Owner own = Owner::Of(GetObject());
  auto near = CollisionSpace::Of(GetWorld()).Overlap(GetObject().Position(), radius, MaskOf(Layer::Player));
  return std::ranges::any_of(near,
                             [&](const Collider* player) { return !own.IsFriend(player->GetObject()); });
}

// Lookout

void WideRangeController::OnBegin(const SkillProfile& skill) {
  Keep(Get<MovementController>()->HoldMovementLock(CurrentUse().At));
  if (!IsServer()) return;
  auto& inventory = *Get<GameInventoryController>();
  inventory.SetRangeWeaponModifier(skill.Get<Range, int16_t>());
  Keep(Hold(inventory, [](GameInventoryController& weapons) { weapons.SetRangeWeaponModifier(0); }));
  auto& visibility = *Get<VisibilityController>();
  visibility.SetAdditionalRangeVisibility(static_cast<uint8_t>(skill.Get<Radius, int16_t>()));
  visibility.ForceVisibility(true);
  Keep(Hold(visibility, [](VisibilityController& sight) {
    if (!sight.IsServer()) return;  // the player is being destroyed
    sight.SetAdditionalRangeVisibility(0);
    sight.ForceVisibility(false);
  }));
}

void WideRangeController::OnShow(bool active, const SkillProfile& skill) {
  _zoom.Release();
  auto* camera = GetWorld().FindFirst<IMainPlayerCamera>();
  if (!active || !camera || !IsLocalPlayer()) return;
  camera->SetZoomForRange(skill.Get<Radius, int16_t>(), true);
  _zoom = Hold(*this, [](WideRangeController& special) {
    auto* zoomed = special.GetWorld().FindFirst<IMainPlayerCamera>();
    if (!zoomed) return;
    zoomed->ResetZoom();
    // The animal's own zoom mustn't change this.
    if (const auto* own = special.Get<CameraModifier>()) zoomed->SetZoomForRange(own->Range, true);
  });
}

float WideRangeController::ShootSpeedModifier() const {
  const auto* skill = Get<GameInventoryController>()->GetSkillInSlot(InventorySlotType::Special);
  return IsActive() && skill ? skill->Get<NetworkDataType::ShootSpeedModifier>() : 1;
}

float WideRangeController::AimTimePercent() const {
  const auto* skill = Get<GameInventoryController>()->GetSkillInSlot(InventorySlotType::Special);
  return IsActive() && skill ? static_cast<float>(skill->Get<Speed, int16_t>()) / 100 : 1;
}

// Slow shot

void SlowShootController::OnPlayerShot(SkillCategory, SkillSubCategory, int16_t, int32_t projectileId) {
  if (!IsActive()) return;
  _slowProjectileId = projectileId;
  End();
}

void SlowShootController::ServerOnHit(SceneObject&, SceneObject& hitPlayer, int32_t projectileId) {
  const auto* skill = Get<GameInventoryController>()->GetSkillInSlot(InventorySlotType::Special);
  auto* slow = hitPlayer.Get<SlowMovementApplier>();
  if (!IsServer() || !skill || !slow || projectileId != _slowProjectileId) return;
  slow->OnApplySlow(static_cast<float>(skill->Get<SlowShootSlowPercentage>()) / 100,
                    skill->Get<DragMultiplier>(), Ticks(skill->Get<SlowShootSlowDurationInSeconds>() * 60));
}

}  // namespace Skelder
