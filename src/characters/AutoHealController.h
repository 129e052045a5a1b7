#pragma once

#include "characters/Health.h"
#include "core/GameBehaviour.h"
#include "engine/Fields.h"

namespace Skelder {

// Gives its player health back after each while without damage. Works on the server and removes itself
// elsewhere.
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
  float _delayTime = 0;  // since the last damage or heal

public:
  static constexpr auto Fields = FieldList(Field("HealAmount", &AutoHealController::_healAmount),
                                           Field("DelayInSeconds", &AutoHealController::_delayInSeconds));
};

}  // namespace Skelder
