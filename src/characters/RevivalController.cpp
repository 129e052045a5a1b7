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

namespace {

bool CanRevive(const SceneObject& candidate, const PlayerController& downed) {
  const auto* player = candidate.Get<PlayerController>();
  const auto* health = candidate.Get<HealthController>();
  return player && player != &downed && health && !health->IsDead() &&
         candidate.Get<GameInventoryController>() &&
         downed.Core().Match.RefereeHolder->IsSameTeam(downed, *player);
}

}  // namespace

std::vector<Reviver> RevivingNow(const SceneObject& downed) {
  std::vector<Reviver> revivers;
  auto* trigger = downed.Get<CollisionTriggerController>();
  if (!trigger || !downed.Get<HealthController>()->IsOnGround()) return revivers;
  std::array<CollisionTriggerController::CollisionData, 10> inside;
  size_t count = trigger->GetAllInsiderColliderNonAlloc(inside, MaskOf(Layer::Player));
  for (const auto& [since, collider] : std::span(inside).first(count)) {
    if (CanRevive(collider->GetObject(), *downed.Get<PlayerController>())) {
      revivers.push_back({&collider->GetObject(), since});
    } else {
      trigger->ResetCollider(*collider);
    }
  }
  return revivers;
}

void RevivalController::AwakeCallback() {
  GetObject().GetOrAdd<CollisionTriggerController>();
}

void RevivalController::FixedUpdateLoop() {
  auto& health = *Get<HealthController>();
  const Ticks needed(health.TeamData().TicksToRevive);
  for (const auto& [player, since] : RevivingNow(GetObject())) {
    if (Tick() < since + needed) continue;
    health.Revive(player);
    GetWorld().Destroy(Get<CollisionTriggerController>());
    GetWorld().Destroy(this);
    return;
  }
}

}  // namespace Skelder
