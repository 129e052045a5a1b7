#include "characters/RevivalController.h"

#include <array>

#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "match/CollisionTriggerController.h"
#include "match/MatchRefereeHolder.h"
#include "match/TeamData.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

void RevivalController::AwakeCallback() {
  _playerController = Get<PlayerController>();
  _healthController = Get<HealthController>();
  GetObject().GetOrAdd<CollisionTriggerController>();
}

bool RevivalController::CanRevive(const SceneObject& candidate) const {
  const auto* player = candidate.Get<PlayerController>();
  const auto* health = candidate.Get<HealthController>();
  return player && health && !health->IsDead() && candidate.Get<GameInventoryController>() &&
         Core().Match.RefereeHolder->IsSameTeam(*_playerController, *player);
}

void RevivalController::FixedUpdateLoop() {
  auto* trigger = Get<CollisionTriggerController>();
  if (!trigger || !_healthController->IsOnGround() || !trigger->HasAnyColliderInside()) return;
  Ticks ticksToRevive(_healthController->TeamData().TicksToRevive);
  std::array<CollisionTriggerController::CollisionData, 10> inside;
  size_t count = trigger->GetAllInsiderColliderNonAlloc(inside, MaskOf(Layer::Player));
  for (size_t i = 0; i < count; i++) {
    SceneObject& candidate = inside[i].CollisionCollider->GetObject();
    if (!CanRevive(candidate)) {
      // Time that it spends inside now never counts.
      trigger->ResetCollider(*inside[i].CollisionCollider);
    } else if (Tick() >= inside[i].Tick + ticksToRevive) {
      _healthController->Revive(&candidate);
      GetWorld().Destroy(trigger);
      GetWorld().Destroy(this);
      return;
    }
  }
}

}  // namespace Skelder
