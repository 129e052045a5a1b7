#include "characters/SelfKnockbackController.h"

#include "characters/MovementController.h"

namespace Skelder {

void SelfKnockbackController::ApplySelfKnockback(Vec2 direction) {
  Vec3 force = ToVector3(-direction.Normalized() * _knockback);
  if (auto* movement = Get<MovementController>())
    movement->AddForce(force, Tick(), MovementForceType::SelfKnockback);
}

}  // namespace Skelder
