#pragma once

#include "characters/Health.h"
#include "core/GameBehaviour.h"
#include "engine/Fields.h"

namespace Skelder {

// Heals its player a little whenever it has taken no damage for a while. Only works on the server; on clients
// it destroys itself.
class AutoHealController final : public GameBehaviour,
                                 public HealthObserver,
                                 public IGameFixedUpdateObserver {
public:
  void OnTookDamage(int32_t damage, int32_t shield, ChangeHealthOrigin origin) override;

protected:
  void FixedUpdateLoop() override;

private:
  int32_t _healAmount = 50;
  float _delayInSeconds = 1;
  float _delayTime = 0;  // seconds since the last damage or heal

public:
  static constexpr auto Fields = FieldList(Field("HealAmount", &AutoHealController::_healAmount),
                                           Field("DelayInSeconds", &AutoHealController::_delayInSeconds));
};

}  // namespace Skelder
