#include "engine/Template.h"
#include "engine/net/ValueText.h"
#include "input/GameInputSystemFactory.h"
#include "match/MatchComponents.h"
#include "skills/inventory/ConsumableInputSystems.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

void RegisterInventoryComponents(ComponentRegistry& registry) {
  registry.Add<GameInventoryController>();
  ShowInLog<InventorySlotType>();
}

std::span<const InputSystemRow> InventoryInputs() {
  using enum SkillSubCategory;
  static constexpr InputSystemRow Rows[] = {
      {InputType::Heal, CreateInputSystem<HealGameInputSystem, HealGameInput>},
      // for an empty slot: refuses the input and tells the player
      {InputType::Consumable, CreateInputSystem<ConsumableGameInputSystem, ConsumableGameInput>},
      {InputType::Consumable, CreateInputSystem<BulletProofGameInputSystem, ConsumableGameInput>,
       BulletProof},
  };
  return Rows;
}

}  // namespace Skelder
