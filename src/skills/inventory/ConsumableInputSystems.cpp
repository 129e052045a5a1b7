#include "skills/inventory/ConsumableInputSystems.h"

#include "characters/HealthController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

using enum NetworkDataType;

namespace {

SkillSubCategory KindInSlot(const SceneObject& player, InventorySlotType slot) {
  const auto* inventory = player.Get<GameInventoryController>();
  const SkillProfile* skill = inventory ? inventory->GetSkillInSlot(slot) : nullptr;
  return skill ? skill->SubCategory() : SkillSubCategory::None;
}

}  // namespace

ConsumableGameInputSystem::ConsumableGameInputSystem(SceneObject& player, const ConsumableGameInput& input)
    : GameInputSystemFor(player, input), _kind(KindInSlot(player, input.SlotType)) {}

bool ConsumableGameInputSystem::PreValidate(NetworkErrorType& error) {
  bool isConsumableSlot = _input.SlotType == InventorySlotType::FirstConsumable ||
                          _input.SlotType == InventorySlotType::SecondConsumable;
  const auto& inventory = *Get<GameInventoryController>();
  if (!isConsumableSlot) {
    error = NetworkErrorType::NotConsumableSlot;
  } else if (!inventory.HasSkillInSlot(_input.SlotType)) {
    error = NetworkErrorType::NoConsumableInSlot;
  }
  if (error != NetworkErrorType::None) return false;
  if (Get<HealthController>()->IsDead()) return Refuse("the player is dead");
  return inventory.CanUseSkill(_input.SlotType) || Refuse("nothing can be used now");
}

// The player may have exchanged the consumable for another one since the input has arrived.
bool ConsumableGameInputSystem::Validate(NetworkErrorType& error) {
  return GameInputSystemFor::Validate(error) && PreValidate(error) &&
         (KindInSlot(Player(), _input.SlotType) == _kind || Refuse("the slot holds another consumable now"));
}

void ConsumableGameInputSystem::ExecutePosNotify() {
  Player().Each<IConsumable>([&](IConsumable& observer) { observer.OnConsumableUsed(_kind); });
}

bool BulletProofGameInputSystem::PreValidate(NetworkErrorType& error) {
  const auto& health = *Get<HealthController>();
  return ConsumableGameInputSystem::PreValidate(error) &&
         (health.MaxShield() == 0 || health.CurrentShield() < health.MaxShield() ||
          Refuse("the shield is whole"));
}

void BulletProofGameInputSystem::ExecuteLogic() {
  if (!Core().IsServer()) return;
  auto& inventory = *Get<GameInventoryController>();
  int16_t points = inventory.GetSkillInSlot(_input.SlotType)->Get<Shield>();
  inventory.UseSkillInSlot(_input.SlotType, inventory.Tick(), true);
  Get<HealthController>()->SetShield(points, ChangeHealthOrigin::ShieldConsumable);
}

bool HealGameInputSystem::PreValidate(NetworkErrorType&) {
  const auto& inventory = *Get<GameInventoryController>();
  const auto& health = *Get<HealthController>();
  if (health.IsDead()) return Refuse("the player is dead");
  if (health.IsFullHp()) return Refuse("nothing is to be healed");
  return inventory.CanUseSkill(inventory.GetAnySkillSlot(SkillCategory::Potion)) ||
         Refuse("no potion can be used now");
}

bool HealGameInputSystem::Validate(NetworkErrorType& error) {
  return GameInputSystemFor::Validate(error) && PreValidate(error);
}

void HealGameInputSystem::ExecuteLogic() {
  auto& inventory = *Get<GameInventoryController>();
  InventorySlotType slot = inventory.GetAnySkillSlot(SkillCategory::Potion);
  const SkillProfile* potion = inventory.GetSkillInSlot(slot);
  if (!potion) return;
  if (Core().IsServer())
    Get<HealthController>()->HealPercent(potion->Get<Heal>(), ChangeHealthOrigin::HealConsumable);
  inventory.UseSkillInSlot(slot, _input.Tick, true);
}

}  // namespace Skelder
