#pragma once

#include "core/GameLoop.h"

namespace Skelder {

class World;

// The match's collision step, once a fixed step, with its observers before and after.
class GamePhysics {
public:
  GamePhysics(World& world, std::function<bool()> goOn) : _world(world), _goOn(std::move(goOn)) {}

  void AddObserver(IGamePhysicsObserver* observer) { _physicsObservers.Add(observer); }
  void RemoveObserver(IGamePhysicsObserver* observer) { _physicsObservers.Remove(observer); }
  void UpdatePhysics();
  void Clear() { _physicsObservers.Clear(); }

private:
  World& _world;
  std::function<bool()> _goOn;
  ObserverList<IGamePhysicsObserver> _physicsObservers{10};
};

}  // namespace Skelder
