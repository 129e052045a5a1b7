#include "engine/Template.h"
#include "input/GameInputSystemFactory.h"
#include "match/MatchComponents.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

void RegisterInventoryComponents(ComponentRegistry& registry) {
  registry.Add<GameInventoryController>();
}

std::span<const InputSystemRow> InventoryInputs() {
  return {};
}

}  // namespace Skelder
