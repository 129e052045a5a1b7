#pragma once

#include "core/GameLoop.h"

namespace Skelder {

class World;

// The match's collision step, once a fixed step, with its observers before and after.
class GamePhysics {
public:
  GamePhysics(World& world, const bool& isRunning) : _world(world), _isRunning(isRunning) {}

  void AddObserver(IGamePhysicsObserver* observer) { _physicsObservers.Add(observer); }
  void RemoveObserver(IGamePhysicsObserver* observer) { _physicsObservers.Remove(observer); }
  void UpdatePhysics();
  void Clear() { _physicsObservers.Clear(); }

private:
  World& _world;
  const bool& _isRunning;
  ObserverList<IGamePhysicsObserver> _physicsObservers{10};
};

}  // namespace Skelder
