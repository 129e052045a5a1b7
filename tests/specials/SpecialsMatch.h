#pragma once

#include "characters/HealthController.h"
#include "input/GameInputs.h"
#include "support/FightMatch.h"

namespace Skelder {

inline int32_t LostBy(const SceneObject& player) {
  const auto& health = *player.Get<HealthController>();
  return health.MaxHealth() - health.CurrentHealth();
}

// Uses a typical connection.
struct SpecialsMatch : FightMatch {
  SpecialsMatch() : FightMatch(0.05, 0.02) {}

  void Cancel(TestMatch::Participant& client) {
    client.Player()->Get<GameInputController>()->AddInput(CancelSkillGameInput(InventorySlotType::Special),
                                                          true, true);
  }
};

}  // namespace Skelder
