#pragma once

#include "characters/Hold.h"
#include "core/GameBehaviour.h"
#include "input/GameInputs.h"

namespace Skelder {

class SkillProfile;

// The aim of a sniper, on the server and on the player's own client. The longer it lasts, the straighter the
// shot. Meanwhile the player can't move, and the camera shows more. It ends with the shot, or half a second
// after the last input.
class SniperController final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  void Setup(const SkillProfile& weapon);
  void UpdateInput(const AimDynamicGameInput& aim);
  // The player can move again. The cone stays for the shot that follows.
  void Release();
  bool IsHeld() const { return _isHeld; }
  void Destroy();

  float CurrentAngle() const;  // of the whole cone, in degrees
  // Shortly before the aim is lost, alternates between true and false with each call.
  bool EndWarning();
  int32_t TickDiff() const { return (Tick() - _initialTick).Count; }

protected:
  void FixedUpdateLoop() override;

private:
  void FireByItself();
  void GiveUp();

  float _initialAngle = 0;
  float _maxTicks = 1;  // until it shoots straight
  Ticks _maxTimeToAim;  // until it fires by itself
  Skelder::Tick _initialTick, _lastInputAt;
  AimDynamicGameInput _input;
  bool _isHeld = false, _hasFired = false;
  int32_t _warningCounter = 0;
  Hold _movementLock, _zoom;
};

}  // namespace Skelder
