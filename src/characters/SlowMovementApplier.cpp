#include "characters/SlowMovementApplier.h"

#include "characters/Effect.h"
#include "characters/MovementController.h"
#include "engine/physics/Collider.h"

namespace Skelder {

void SlowMovementApplier::AwakeCallback() {
  _rigidbody = Get<Body>();
  if (_rigidbody) _drag = _rigidbody->Damping();
}

void SlowMovementApplier::OnApplySlow(float slowPercentage, float dragMultiplier, Ticks ticksDuration) {
  if (!OnServer() || !_canBeSlowed) return;
  if (!_isWithSlow) {
    _dragMultiplier = dragMultiplier;
    _isWithSlow = true;
    SetDrag(true);
    _slow = Get<MovementController>()->HoldSpeed({.AdditionalSpeedPercentage = -slowPercentage});
  }
  _endTick = Tick() + ticksDuration;
  SetEnabled(true);
}

void SlowMovementApplier::OnRemoveSlow() {
  if (!OnServer() || !_isWithSlow) return;
  _isWithSlow = false;
  SetDrag(false);
  _slow.Release();
}

void SlowMovementApplier::SetDrag(bool isWithSlow) {
  if (_rigidbody) _rigidbody->SetDamping(isWithSlow ? _drag * _dragMultiplier : _drag);
}

void SlowMovementApplier::FixedUpdateLoop() {
  if (!IsServer() || !_isWithSlow) return SetEnabled(false);  // until the next hit
  if (_endTick <= Tick()) OnRemoveSlow();
}

void SlowMovementApplier::Disable() {
  if (IsServer()) OnRemoveSlow();
  _canBeSlowed = false;
}

void SlowMovementApplier::OnChangeIsWithSlow(bool isWithSlow) {
  if (isWithSlow == _isWithSlow) return;
  SetDrag(isWithSlow);
  GetObject().Each<IEffect>([&](IEffect& effect) {
    if (isWithSlow) {
      effect.StartEffect(EffectType::Slow, 0);
    } else {
      effect.StopEffect(EffectType::Slow);
    }
  });
}

// The first value calls no handler, and components that show the effect may still be added to the object.
void SlowMovementApplier::StartClientCallback() {
  SetDrag(_isWithSlow);
  GetWorld().After(
      0.1,
      [this] {
        if (!_isWithSlow) return;
        GetObject().Each<IEffect>([](IEffect& effect) { effect.StartEffect(EffectType::Slow, 0); });
      },
      this);
}

}  // namespace Skelder
