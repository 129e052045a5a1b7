#include <algorithm>

#include "characters/VisibilityController.h"
#include "core/Layers.h"
#include "engine/World.h"
#include "engine/physics/Collider.h"
#include "input/GameInputController.h"
#include "match/GeometryUtils.h"
#include "match/PhysicsHelper.h"
#include "skills/Owner.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

using enum NetworkDataType;

Vec2 GameInputController::GetAutoAimDirection(InventorySlotType slot) const {
  constexpr float BeyondRange = 5;  // aim also at enemies a little out of range: they may come closer
  const Vec2 ahead = ToVector2(GetObject().Forward());
  const auto& inventory = *Get<GameInventoryController>();
  const SkillProfile* skill = inventory.GetSkillInSlot(slot);
  if (!skill) return ahead;
  const float range = inventory.AimRange(slot);
  const Owner self = Owner::Of(GetObject());
  for (const Collider* collider :
       PhysicsHelper::GetClosestColliders(GetWorld(), GetObject().Position(), MaskOf(Layer::Player),
                                          range + skill->Get<Radius, float>() + BeyondRange)) {
    const SceneObject& candidate = collider->GetObject();
    const auto* visibility = candidate.Get<VisibilityController>();
    bool isHidden =
        visibility && visibility->IsVisibleBy(Get<VisibilityController>()) == VisibilityStatus::Invisibile;
    if (isHidden || self.IsFriend(candidate)) continue;
    return Limited(ToVector2(candidate.Position() - GetObject().Position()) / range, 1);
  }
  return ahead;
}

// The aim shows for a moment before the shot. Only the shot is sent to the server.
Vec2 GameInputController::AddAutoAimInput(InventorySlotType slot) {
  constexpr Ticks Shown(12);
  auto& inventory = *Get<GameInventoryController>();
  const SkillProfile* skill = inventory.GetSkillInSlot(slot);
  Vec2 direction = GetAutoAimDirection(slot);
  if (!skill) return direction;
  const bool isLunge = inventory.GetWeaponStyle(slot) == SkillCategory::Melee;

  if (inventory.IsAimShootSkill(slot)) {
    AddInput(AimShootGameInput(direction, slot, false, true), true);
    AddInput(AimShootCancelGameInput(slot, direction, false, {}, false), true);
    return direction;
  }
  if (inventory.IsDynamicAimSkill(slot)) {
    direction = GeometryUtils::RandomAngle(GetWorld().Simulation, skill->Get<Angle, int16_t>(), direction);
    AddInput(AimDynamicGameInput(direction, slot, false, true), false);
    AddInput(AimHideDynamicGameInput(slot, false, Shown), false);
  } else {
    AddInput(AimGameInput(direction, slot, false, true), false);
    AddInput(AimHideGameInput(Shown), false);
  }
  AddInput(ShootGameInput(Tick(), direction, slot, Shown, false), true);
  if (isLunge) inventory.SetInventoryToBufferMode(Shown);
  return direction;
}

}  // namespace Skelder
