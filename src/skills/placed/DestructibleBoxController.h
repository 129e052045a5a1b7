#pragma once

#include "characters/Health.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// A crate: a wall that can be shot to pieces. In a team match, its health first reports that it was knocked
// down, and that already destroys it.
class DestructibleBoxController final : public GameNetworkBehaviour, public HealthObserver {
public:
  // Server only, before the object is spawned.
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
