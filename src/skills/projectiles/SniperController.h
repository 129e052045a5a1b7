#pragma once

#include "characters/Hold.h"
#include "core/GameBehaviour.h"
#include "input/GameInputs.h"

namespace Skelder {

class SkillProfile;

// A sniper's aim, on the server and on its player's own client: the longer it lasts, the straighter the shot.
// It holds what goes with it, the player in its place and a wider picture, and ends with the shot or half a
// second after the last sign of the thumb.
class SniperController final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  void Setup(const SkillProfile& weapon);
  void UpdateInput(const AimDynamicGameInput& aim);
  // The player may walk again; the cone stays for the shot that follows.
  void Release();
  bool IsHeld() const { return _isHeld; }
  void Destroy();

  float CurrentAngle() const;  // of the whole cone, in degrees
  // Blinks while the aim is about to be lost, by each reading.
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
