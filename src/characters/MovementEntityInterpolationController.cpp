#include "characters/MovementEntityInterpolationController.h"

#include "characters/MovementController.h"

namespace Skelder {

void MovementEntityInterpolationController::AwakeCallback() {
  _movementController = Get<MovementController>();
  _shown.emplace(_movementController->GetCurrentState());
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
