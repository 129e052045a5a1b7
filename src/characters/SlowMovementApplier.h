#pragma once

#include "characters/Health.h"
#include "characters/Hold.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

class Body;

// Slows its player down for a while after a hit. Another hit during that time only restarts the time.
class SlowMovementApplier final : public GameNetworkBehaviour,
                                  public IGameFixedUpdateObserver,
                                  public HealthObserver {
public:
  // Server only: reduces the speed by a fraction and multiplies the body's drag.
  void OnApplySlow(float slowPercentage, float dragMultiplier, Ticks ticksDuration);
  void OnRemoveSlow();

  void OnRevive() override { _canBeSlowed = true; }
  void OnGround(SceneObject*) override { Disable(); }
  void OnDied(SceneObject*) override { Disable(); }

protected:
  void AwakeCallback() override;
  void StartClientCallback() override;
  void FixedUpdateLoop() override;

private:
  void Disable();
  void SetDrag(bool isWithSlow);
  void OnChangeIsWithSlow(bool isWithSlow);

  // Sent first, because the player's own client needs it when the slow begins. Without it, dashes and pushes
  // would carry the player further there than on the server.
  Synced<float> _dragMultiplier{this, 1.f};
  Synced<bool> _isWithSlow{this, false, &SlowMovementApplier::OnChangeIsWithSlow};
  Ref<Body> _rigidbody;  // null after the player's death
  Hold _slow;
  Skelder::Tick _endTick;
  bool _canBeSlowed = true;  // false while the player is knocked down
  float _drag = 0;           // the body's normal drag
};

}  // namespace Skelder
