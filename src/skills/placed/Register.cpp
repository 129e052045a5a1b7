#include "engine/Template.h"
#include "engine/net/ValueText.h"
#include "input/GameInputSystemFactory.h"
#include "match/MatchComponents.h"
#include "skills/placed/BarrelController.h"
#include "skills/placed/DestructibleBoxController.h"
#include "skills/placed/EggLandmineController.h"
#include "skills/placed/PlacedInputSystems.h"
#include "skills/placed/TrapController.h"

namespace Skelder {

void RegisterPlacedComponents(ComponentRegistry& registry) {
  registry.Add<BarrelController>();
  registry.Add<DestructibleBoxController>();
  registry.Add<EggLandmineController>();
  registry.Add<TrapController>();
  ShowInLog<TrapController::Closing>();
}

std::span<const InputSystemRow> PlacedInputs() {
  static constexpr InputSystemRow Rows[] = {
      {InputType::Consumable, CreateInputSystem<TrapGameInputSystem, ConsumableGameInput>,
       SkillSubCategory::Trap},
      {InputType::Consumable, CreateInputSystem<DestructibleBoxGameInputSystem, ConsumableGameInput>,
       SkillSubCategory::DestructibleBox},
      {InputType::Consumable, CreateInputSystem<BarrelGameInputSystem, ConsumableGameInput>,
       SkillSubCategory::Barrel},
  };
  return Rows;
}

}  // namespace Skelder
