#include "characters/MovementReconciliationController.h"

#include "characters/InertiaController.h"
#include "characters/MovementController.h"
#include "engine/physics/Collider.h"

namespace Skelder {

void MovementReconciliationController::AwakeCallback() {
  _movementController = Get<MovementController>();
  _rigidBody = Get<Body>();
}

// The client learns of a push later than the server, so positions can't be compared until the push has ended.
bool MovementReconciliationController::IsPushed() const {
  constexpr float AlmostOver = 0.2f;
  return _rigidBody && _rigidBody->Velocity().Length() > AlmostOver;
}

void MovementReconciliationController::OnServerStateChange(const PlayerState& newState) {
  if (_path.OnServerState(newState)) _movementController->SyncState(newState);
}

void MovementReconciliationController::FixedUpdateLoop() {
  Vec2 correction = _path.TakeCorrection();
  if (correction == Vec2{}) return;
  GetObject().SetPosition(GetObject().Position() + ToVector3(correction));
  if (auto* inertia = Get<InertiaController>()) inertia->OnMovedByOthers(correction);
}

void MovementReconciliationController::OnAfterPhysics() {
  if (IsPushed()) {
    _path = {};
    return;
  }
  const auto* inertia = Get<InertiaController>();
  _path.Record(_movementController->GetCurrentState(), inertia ? inertia->Carried() : Vec2{});
}

}  // namespace Skelder
