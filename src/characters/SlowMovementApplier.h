#pragma once

#include "characters/Health.h"
#include "characters/Hold.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

class Body;

// A slow put on its player by a hit, for a time. A second one while it lasts only starts the time anew.
class SlowMovementApplier final : public GameNetworkBehaviour,
                                  public IGameFixedUpdateObserver,
                                  public HealthObserver {
public:
  // Server: takes a fraction off the speed and multiplies the body's drag.
  void OnApplySlow(float slowPercentage, float dragMultiplier, Ticks ticksDuration);
  void OnRemoveSlow();
  bool IsWithSlow() const { return _isWithSlow; }

  void OnRevive() override { _canBeSlowed = true; }
  void OnGround(SceneObject*) override { Disable(); }
  void OnDied(SceneObject*) override { Disable(); }

protected:
  void AwakeCallback() override;
  void StartClientCallback() override;
  void FixedUpdateLoop() override;

private:
  void Disable();
  void OnChangeIsWithSlow(bool isWithSlow);

  Synced<bool> _isWithSlow{this, false, &SlowMovementApplier::OnChangeIsWithSlow};
  Ref<Body> _rigidbody;  // goes when the player dies
  Hold _slow;
  Skelder::Tick _endTick;
  bool _canBeSlowed = true;  // not while down
  float _drag = 0;           // the body's own
};

}  // namespace Skelder
