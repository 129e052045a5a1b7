#pragma once

#include "engine/Tick.h"

namespace protos {
class GetPlayerProfileAnswer;
}

namespace Skelder {

class SceneObject;

// What the referee has made for the arena.
class IMatchSpawner {
public:
  virtual ~IMatchSpawner() = default;
  // A player's object, not yet on the network: the referee gives it to its connection.
  virtual SceneObject& SpawnRealPlayer(const protos::GetPlayerProfileAnswer& profile) = 0;
  virtual void SpawnRedZone(Tick startTick) = 0;
};

}  // namespace Skelder
