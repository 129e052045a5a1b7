#include "core/GamePhysics.h"

#include "engine/World.h"

namespace Skelder {

void GamePhysics::UpdatePhysics() {
  _physicsObservers.Lock();
  _physicsObservers.Call(&IGamePhysicsObserver::OnBeforePhysics, _goOn);
  _physicsObservers.Call(&IGamePhysicsObserver::OnAfterPhysics, _goOn);
  _physicsObservers.Unlock();
}

}  // namespace Skelder
