#pragma once

#include "characters/Health.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// A crate: a wall until it is shot to pieces. Things aren't knocked down as players are, but a team match
// says so first.
class DestructibleBoxController final : public GameNetworkBehaviour, public HealthObserver {
public:
  // Server, before it is spawned
  void Setup(Vec3 forwardDir) { _forwardDir = forwardDir; }

  void OnGround(SceneObject*) override { Break(); }
  void OnDied(SceneObject*) override { Break(); }

protected:
  void StartCallback() override { GetObject().SetRotation(Quat::LookRotation(_forwardDir)); }

private:
  void Break() {
    constexpr float breakingSeconds = 0.4f;
    UnspawnAfterDelay(breakingSeconds);
  }
  Synced<Vec3> _forwardDir{this, Vec3{0, 0, 1}};
};

}  // namespace Skelder
