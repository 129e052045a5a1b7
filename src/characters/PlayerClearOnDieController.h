#pragma once

#include "characters/Health.h"
#include "engine/SceneObject.h"

namespace Skelder {

// Makes a downed player a still body that others can enter, and a dead one a body without movement,
// collisions or bot.
class PlayerClearOnDieController final : public Component, public HealthObserver {
public:
  void OnRevive() override { EnableBehaviours(true); }
  void OnGround(SceneObject*) override { EnableBehaviours(false); }
  void OnDied(SceneObject*) override;

private:
  void EnableBehaviours(bool enable);
};

}  // namespace Skelder
