/*
 * Checks the path that the client has calculated against the server's snapshots. After each
 * physics step the current state is recorded in _path, and each snapshot is then handed to the
 * same object. A difference reaches the player either at once through SyncState or as a correction
 * in the next fixed step.
 */
#include "characters/MovementReconciliationController.h"

#include "characters/InertiaController.h"
#include "characters/MovementController.h"
#include "core/Layers.h"
#include "engine/physics/CollisionSpace.h"

namespace Skelder {

void MovementReconciliationController::AwakeCallback() {
  _movementController = Get<MovementController>();
  _rigidBody = Get<Body>();
}

bool MovementReconciliationController::IsPushed() const {
  constexpr float AlmostOver = 0.2f;
  // The rest of a fading push, at a speed of 0.2 or less, no longer counts. Without a body the
  // player isn't pushed.
  return _rigidBody && _rigidBody->Velocity().Length() > AlmostOver;
}

bool MovementReconciliationController::IsWallBetween(Vec2 from, Vec2 to) const {
  const Vec3 way = ToVector3(to - from);
  // The ray is only as long as the way itself, so an obstacle behind `to` doesn't count.
  return CollisionSpace::Of(GetWorld())
      .Ray(ToVector3(from), way, way.Length(), MaskOf(Layer::Obstacle) | MaskOf(Layer::ObstacleBombPass))
      .has_value();
}

void MovementReconciliationController::OnServerStateChange(const PlayerState& newState) {
  if (_path.OnServerState(newState)) _movementController->SyncState(newState);
}

void MovementReconciliationController::FixedUpdateLoop() {
  Vec2 correction = _path.TakeCorrection();
  if (correction == Vec2{}) return;
  GetObject().SetPosition(GetObject().Position() + ToVector3(correction));
  // The inertia must hear of the shift, because it didn't come from the player's own movement.
  if (auto* inertia = Get<InertiaController>()) inertia->OnMovedByOthers(correction);
}

void MovementReconciliationController::OnAfterPhysics() {
  const auto* inertia = Get<InertiaController>();
  _path.Record(_movementController->GetCurrentState(), IsPushed(), inertia ? inertia->Carried() : Vec2{});
}

}  // namespace Skelder
