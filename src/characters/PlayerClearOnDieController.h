#pragma once

#include "characters/Health.h"
#include "engine/SceneObject.h"

namespace Skelder {

// When its player is knocked down, stops it and lets others walk over it. When it dies, also removes its
// movement, its collisions and its bot.
class PlayerClearOnDieController final : public Component, public HealthObserver {
public:
  void OnRevive() override { EnableBehaviours(true); }
  void OnGround(SceneObject*) override { EnableBehaviours(false); }
  void OnDied(SceneObject*) override;

private:
  void EnableBehaviours(bool enable);
};

}  // namespace Skelder
