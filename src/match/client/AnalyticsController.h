#pragma once

#include "characters/Health.h"
#include "core/GameBehaviour.h"

namespace Skelder {

// Records when the client's own player was first hurt, and whether it has healed. Analytics report this at
// the end of the match.
class AnalyticsController final : public GameBehaviour, public HealthObserver {
public:
  int32_t FirstAttackTick = 0;  // stays 0 for a player who is never hurt
  bool DidPlayerUseHeal = false;

  void OnTookDamage(int32_t, int32_t, ChangeHealthOrigin) override {
    if (!std::exchange(_wasPlayerAttacked, true)) FirstAttackTick = Tick().Value;
  }
  void OnHealed(ChangeHealthOrigin) override { DidPlayerUseHeal = true; }

private:
  bool _wasPlayerAttacked = false;
};

}  // namespace Skelder
