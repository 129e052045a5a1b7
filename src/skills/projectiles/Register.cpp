#include "input/GameInputSystemFactory.h"
#include "match/MatchComponents.h"

namespace Skelder {

void RegisterProjectileComponents(ComponentRegistry&) {}

std::span<const InputSystemRow> ProjectileInputs() {
  return {};
}

}  // namespace Skelder
