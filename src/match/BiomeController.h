#pragma once

#include "core/BiomeMap.h"
#include "core/GameBehaviour.h"
#include "match/BiomeTrigger.h"

namespace Skelder {

class BiomeManager;

// Components of a player's object implement this to hear when the kind of ground under the player changes.
class IBiomeObserver {
public:
  virtual ~IBiomeObserver() = default;
  virtual void OnBiomeChange(BiomeType oldBiome, BiomeType newBiome) = 0;
};

// Tracks the kind of ground under a player. Tells the lake, ice patch or bush when the player enters or
// leaves it, and the player's own components when the kind changes.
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
