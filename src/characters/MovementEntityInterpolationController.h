/*
 * Lets a player's shown state follow the server's snapshots. They come in through
 * OnServerStateChange and go to the EntityInterpolation. The frame, fixed-step and physics
 * callbacks hand it the current state, and the first two write its result back with SyncState.
 */
#pragma once

#include <optional>

#include "characters/EntityInterpolation.h"
#include "characters/Movement.h"
#include "core/GameBehaviour.h"

namespace Skelder {

class MovementController;

// Shows the player on the clients of other players, from the server's snapshots.
class MovementEntityInterpolationController final : public GameBehaviour,
                                                    public IMovementControllerObserver,
                                                    public IGameUpdateObserver,
                                                    public IGameFixedUpdateObserver,
                                                    public IGamePhysicsObserver {
public:
  void OnServerStateChange(const PlayerState& newState) override { _shown->OnServerState(newState); }

protected:
  void AwakeCallback() override;
  void UpdateLoop() override;
  void FixedUpdateLoop() override;
  void OnBeforePhysics() override;
  void OnAfterPhysics() override;

private:
  MovementController* _movementController = nullptr;
  // Empty until AwakeCallback fills it. The other methods use it without a check, so they may run
  // only after that.
  std::optional<EntityInterpolation> _shown;
};

}  // namespace Skelder
