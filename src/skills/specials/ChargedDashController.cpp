#include "skills/specials/ChargedDashController.h"

#include <algorithm>

#include "characters/MovementController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

using enum NetworkDataType;

SpecialProperties ChargedDashController::Shown(const SkillProfile& skill) const {
  return SpecialProperties(
      "Rotating", static_cast<float>(RoundHalfEven(static_cast<float>(skill.Get<ChargedDashTicks>()) / 60)));
}

void ChargedDashController::OnBegin(const SkillProfile&) {
  Keep(Get<MovementController>()->HoldMovementLock(CurrentUse().At));
}

void ChargedDashController::Release(Skelder::Tick at, Vec2 direction, Ticks held) {
  if (!HasBegun()) return;
  const Ticks charged = std::min(held, at - CurrentUse().At);
  End();
  auto& inventory = *Get<GameInventoryController>();
  // A stunned player doesn't dash. It only gets its movement back.
  const auto* skill = inventory.GetSkillInSlot(InventorySlotType::Special);
  if (!skill || inventory.IsLocked(InventorySlotType::Special)) return;
  const float charge = Clamp01(static_cast<float>(charged.Count) / skill->Get<ChargedDashTicks>());
  const float speed = Skelder::Lerp(skill->Get<DashMin>(), skill->Get<Dash>(), charge);
  inventory.UseSkillInSlot(InventorySlotType::Special, at, false);
  Get<MovementController>()->AddForce(ToVector3(direction) * speed, at, MovementForceType::Dash);
}

}  // namespace Skelder
