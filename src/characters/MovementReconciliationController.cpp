#include "characters/MovementReconciliationController.h"

#include "characters/InertiaController.h"
#include "characters/MovementController.h"
#include "engine/physics/Collider.h"

namespace Skelder {

void MovementReconciliationController::Awake() {
  _movementController = Get<MovementController>();
  _rigidBody = Get<Body>();
}

// What pushes a player is not predicted alike on both sides: while it lasts nothing is compared or corrected.
bool MovementReconciliationController::IsPushed() const {
  constexpr float MovementVelocityEpsilon = 0.01f;
  return _rigidBody && _rigidBody->Velocity().SqrLength() > MovementVelocityEpsilon * MovementVelocityEpsilon;
}

void MovementReconciliationController::OnServerStateChange(const PlayerState& newState) {
  if (_path.OnServerState(newState, Tick(), Lerp())) _movementController->SyncState(newState);
}

void MovementReconciliationController::FixedUpdateLoop() {
  if (IsPushed()) return;
  Vec2 correction = _path.TakeCorrection();
  if (correction == Vec2{}) return;
  GetObject().SetPosition(GetObject().Position() + ToVector3(correction));
  if (auto* inertia = Get<InertiaController>()) inertia->OnMovedByOthers(correction);
}

void MovementReconciliationController::OnAfterPhysics() {
  if (IsPushed()) return;
  const auto* inertia = Get<InertiaController>();
  _path.Record(_movementController->GetCurrentState(), inertia ? inertia->Carried() : Vec2{});
}

}  // namespace Skelder
