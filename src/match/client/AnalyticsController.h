#pragma once

#include "characters/Health.h"
#include "core/GameBehaviour.h"

namespace Skelder {

// On the client's own player: what analytics want to know of its health when the match ends.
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
