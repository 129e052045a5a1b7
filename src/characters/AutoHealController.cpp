#include "characters/AutoHealController.h"

#include "characters/HealthController.h"

namespace Skelder {

void AutoHealController::OnTookDamage(int32_t damage, int32_t shield, ChangeHealthOrigin) {
  if (damage > 0 || shield > 0) _delayTime = 0;
}

void AutoHealController::FixedUpdateLoop() {
  if (!Core().IsServer()) return GetWorld().Destroy(this);
  auto* health = Get<HealthController>();
  if (!health || health->IsDead() || health->IsFullHp()) {
    _delayTime = 0;
    return;
  }
  _delayTime += static_cast<float>(Clock::FixedStepSeconds);
  if (_delayTime < _delayInSeconds) return;
  _delayTime = 0;
  health->Heal(_healAmount, ChangeHealthOrigin::HealAutoPassive);
}

}  // namespace Skelder
