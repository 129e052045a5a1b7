#include "characters/MovementEntityInterpolationController.h"

#include "characters/MovementController.h"

namespace Skelder {

void MovementEntityInterpolationController::AwakeCallback() {
  _movementController = Get<MovementController>();
  // The player's place is as old as the message that has brought it. With the present tick, it would be newer
  // than the next snapshots, and the player would stand still and then jump.
  PlayerState received = _movementController->GetCurrentState();
  received.Tick = Tick() - Ticks(2 * Lerp());
  _shown.emplace(received);
}

void MovementEntityInterpolationController::UpdateLoop() {
  _movementController->SyncState(_shown->OnFrame(_movementController->GetCurrentState()));
}

void MovementEntityInterpolationController::FixedUpdateLoop() {
  _movementController->SyncState(_shown->OnFixedStep(_movementController->GetCurrentState(), Tick(), Lerp()));
}

void MovementEntityInterpolationController::OnBeforePhysics() {
  _shown->OnBeforePhysics(_movementController->GetCurrentState());
}

void MovementEntityInterpolationController::OnAfterPhysics() {
  _shown->OnAfterPhysics(_movementController->GetCurrentState(), Lerp());
}

}  // namespace Skelder
