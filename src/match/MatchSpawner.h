#pragma once

#include "engine/Tick.h"

namespace protos {
class GetPlayerProfileAnswer;
}

namespace Skelder {

class SceneObject;

// The referee has objects made for the arena through this.
class IMatchSpawner {
public:
  virtual ~IMatchSpawner() = default;
  // A player's object, not yet on the network: the referee gives it to its connection.
  virtual SceneObject& SpawnRealPlayer(const protos::GetPlayerProfileAnswer& profile) = 0;
  virtual void SpawnRedZone(Tick startTick) = 0;
};

}  // namespace Skelder
