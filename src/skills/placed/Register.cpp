#include "input/GameInputSystemFactory.h"
#include "match/MatchComponents.h"

namespace Skelder {

void RegisterPlacedComponents(ComponentRegistry&) {}

std::span<const InputSystemRow> PlacedInputs() {
  return {};
}

}  // namespace Skelder
