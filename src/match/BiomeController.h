#pragma once

#include "core/BiomeMap.h"
#include "core/GameBehaviour.h"
#include "match/BiomeTrigger.h"

namespace Skelder {

class BiomeManager;

// On a player's object: told when the kind of ground under it changes.
class IBiomeObserver {
public:
  virtual ~IBiomeObserver() = default;
  virtual void OnBiomeChange(BiomeType oldBiome, BiomeType newBiome) = 0;
};

// Watches the ground under a player and tells the lake, ice patch or bush that the player enters or leaves,
// and the player's own components.
class BiomeController final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  BiomeType CurrentBiome() const { return _currentBiome.Type; }

protected:
  void FixedUpdateLoop() override;

private:
  void TellOfChange(BiomeCell previous, BiomeCell current);

  BiomeCell _currentBiome;
  uint8_t _tickCounter = 0;
  Vec3 _lastPosition;
};

}  // namespace Skelder
