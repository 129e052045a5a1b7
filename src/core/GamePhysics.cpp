#include "core/GamePhysics.h"

#include "engine/World.h"
#include "engine/physics/CollisionSpace.h"

namespace Skelder {

void GamePhysics::UpdatePhysics() {
  _physicsObservers.Lock();
  _physicsObservers.Call(&IGamePhysicsObserver::OnBeforePhysics, _goOn);
  if (_goOn()) Guarded([&] { CollisionSpace::Of(_world).Step(static_cast<float>(Clock::FixedStepSeconds)); });
  _physicsObservers.Call(&IGamePhysicsObserver::OnAfterPhysics, _goOn);
  _physicsObservers.Unlock();
}

}  // namespace Skelder
