#pragma once

#include "characters/Movement.h"
#include "characters/ReconciliationPath.h"
#include "core/GameBehaviour.h"

namespace Skelder {

class Body;
class MovementController;

// On the owning client: pulls its own player back onto the server's path when its prediction was wrong.
class MovementReconciliationController final : public GameBehaviour,
                                               public IMovementControllerObserver,
                                               public IGameFixedUpdateObserver,
                                               public IGamePhysicsObserver {
public:
  void OnServerStateChange(const PlayerState& newState) override;

protected:
  void AwakeCallback() override;
  void FixedUpdateLoop() override;
  void OnBeforePhysics() override {}
  void OnAfterPhysics() override;

private:
  bool IsPushed() const;

  MovementController* _movementController = nullptr;
  Ref<Body> _rigidBody;
  ReconciliationPath _path;
};

}  // namespace Skelder
