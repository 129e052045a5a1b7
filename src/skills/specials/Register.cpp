#include "input/GameInputSystemFactory.h"
#include "match/MatchComponents.h"

namespace Skelder {

void RegisterSpecialComponents(ComponentRegistry&) {}

std::span<const InputSystemRow> SpecialInputs() {
  return {};
}

}  // namespace Skelder
