/*
 * Holds the calculated path of the local player, which is fed from two sides: by the physics steps
 * and by the server's states. The fixed step applies the correction that comes out of it.
 */
#pragma once

#include "characters/Movement.h"
#include "characters/ReconciliationPath.h"
#include "core/GameBehaviour.h"

namespace Skelder {

class Body;
class MovementController;

// Corrects the player on its own client when the client has calculated another path than the server.
class MovementReconciliationController final : public GameBehaviour,
                                               public IMovementControllerObserver,
                                               public IGameFixedUpdateObserver,
                                               public IGamePhysicsObserver {
public:
  void OnServerStateChange(const PlayerState& newState) override;

protected:
  void AwakeCallback() override;
  void FixedUpdateLoop() override;
  // The state is recorded only when physics has moved the body.
  void OnBeforePhysics() override {}
  void OnAfterPhysics() override;

private:
  bool IsPushed() const;
  bool IsWallBetween(Vec2 from, Vec2 to) const;

  MovementController* _movementController = nullptr;
  Ref<Body> _rigidBody;
  // The lambda keeps `this`, so the component must stay at its address as long as the path exists.
  ReconciliationPath _path{[this](Vec2 from, Vec2 to) { return IsWallBetween(from, to); }};
};

}  // namespace Skelder
