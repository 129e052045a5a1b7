#pragma once

#include <algorithm>

#include "characters/Movement.h"
#include "core/GameBehaviour.h"
#include "input/GameInputs.h"
#include "net/NetworkData.h"

namespace Skelder {

struct AimShootProperties {
  Ticks TicksDuration, TicksStartDelay, TicksPerShot;
  // From a weapon's numbers.
  static AimShootProperties Of(const NetworkData& weapon);
  int32_t Bullets() const { return TicksDuration.Count / std::max(TicksPerShot.Count, 1); }
};

// Fires shot after shot in the direction in which the player has aimed. All weapons are locked meanwhile. It
// runs on the server and on the player's own client, which shows the shots at once.
class AimShootController final : public GameBehaviour, public ILake, public IGameFixedUpdateObserver {
public:
  void Setup(const AimShootProperties& properties, const AimShootCancelGameInput& input);
  bool ShotsEnded() const { return _bulletsShot >= _maxBullets; }
  void Cancel();

  // Water ends the burst, and the weapon gets its whole cooldown.
  void StartSwimming() override;
  void StopSwimming() override {}

protected:
  void FixedUpdateLoop() override;

private:
  AimShootProperties _aimProperties;
  AimShootCancelGameInput _input;
  int32_t _maxBullets = 0, _bulletsShot = 0;
  Skelder::Tick _nextShootTick;
};

}  // namespace Skelder
