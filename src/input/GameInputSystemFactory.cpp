/*
 * Picks the system that carries out an input. FindRow builds a key from the input's type and,
 * through SlotOf and the inventory, from the skill in its slot, then searches the folders' tables
 * for it. CreateSystem turns the row into a system or falls back to one that refuses.
 */
#include "input/GameInputSystemFactory.h"

#include "input/GameInputs.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

namespace {

// The slot whose skill decides which system carries out the input, or None.
InventorySlotType SlotOf(const GameInput& input) {
  // GetInputType tells which class the object has, so each cast must name the class declared with
  // that type in GameInputs.h.
  switch (input.GetInputType()) {
    case InputType::Special:
    case InputType::SpecialUp:
      return InventorySlotType::Special;
    case InputType::Shoot:
      return static_cast<const ShootGameInput&>(input).SlotType;
    case InputType::Consumable:
      return static_cast<const ConsumableGameInput&>(input).SlotType;
    case InputType::CancelSkill:
      return static_cast<const CancelSkillGameInput&>(input).SlotType;
    default:
      return InventorySlotType::None;
  }
}

const InputSystemRow* FindRow(const SceneObject& player, const GameInput& input) {
  SkillSubCategory kind = SkillSubCategory::None;
  SkillCategory style = SkillCategory::None;
  const auto* inventory = player.Get<GameInventoryController>();
  InventorySlotType slot = SlotOf(input);
  if (const SkillProfile* skill = inventory ? inventory->GetSkillInSlot(slot) : nullptr) {
    // A shot is matched by style while its kind stays None; for other inputs it is the reverse. A
    // row that sets both can never fit.
    if (input.GetInputType() == InputType::Shoot) {
      style = inventory->GetWeaponStyle(slot);
    } else {
      kind = skill->SubCategory();
    }
  }
  // The first row that fits wins. If the slot is empty, only a row with None for both kind and
  // style can fit.
  for (auto rows :
       {PlayerInputs(), InventoryInputs(), ProjectileInputs(), BombInputs(), PlacedInputs(), SpecialInputs()})
    for (const InputSystemRow& row : rows)
      if (row.Type == input.GetInputType() && row.Skill == kind && row.Style == style) return &row;
  return nullptr;
}

}  // namespace

std::unique_ptr<GameInputSystem> GameInputSystemFactory::CreateSystem(SceneObject& player,
                                                                      const GameInput& input,
                                                                      InputPhases phases) {
  const InputSystemRow* row = FindRow(player, input);
  auto system = row ? row->Create(player, input) : std::make_unique<GameNullInputSystem>(player);
  // Set after construction, so a system's constructor still sees all phases off.
  system->Phases = phases;
  return system;
}

}  // namespace Skelder
