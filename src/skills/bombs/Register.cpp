#include "input/GameInputSystemFactory.h"
#include "match/MatchComponents.h"

namespace Skelder {

void RegisterBombComponents(ComponentRegistry&) {}

std::span<const InputSystemRow> BombInputs() {
  return {};
}

}  // namespace Skelder
