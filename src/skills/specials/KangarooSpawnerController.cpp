#include "skills/specials/KangarooSpawnerController.h"

#include "bots/setup/BotSpawner.h"
#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "characters/VisibilityController.h"
#include "core/Layers.h"
#include "engine/physics/CollisionSpace.h"
#include "match/MatchRefereeHolder.h"
#include "skills/Owner.h"
#include "skills/drops/DroppableController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

bool KangarooSpawnerController::IsMotherOfChild(const PlayerController& player) const {
  const int32_t child = _childNetId;
  return child > 0 && static_cast<uint32_t>(child) == player.NetId();
}

void KangarooSpawnerController::FixedUpdateLoop() {
  const MatchReferee* referee = Core().Match.RefereeHolder->MatchReferee();
  if (!IsServer() || !referee || referee->State() != MatchState::Running) return;
  if (_childNetId == MatchHasNotBegun) WaitForChild(CooldownInTicks() + CooldownInTicks());
  if (_childNetId != NoChild && !_child) WaitForChild(CooldownInTicks());
  if (Get<HealthController>()->IsDead()) {
    if (_child) _child->DropAndDestroyBot();
  } else if (_child) {
    SendChild();
  } else if (Tick() >= _nextChild) {
    SpawnChild();
  }
}

void KangarooSpawnerController::WaitForChild(Ticks time) {
  _childNetId = NoChild;
  _nextChild = Tick() + time;
}

void KangarooSpawnerController::SpawnChild() {
  _child = &BotSpawner::SpawnKangarooChild(GetObject());
  _childNetId = static_cast<int32_t>(_child->Get<PlayerController>()->NetId());
  if (!ScanDrops) _child->Get<Collider>()->SetEnabled(false);
  if (OnSpawnChildCallback) OnSpawnChildCallback(_child->GetObject());
}

// Errands

void KangarooSpawnerController::SendChild() {
  constexpr int32_t stepsBetweenErrands = 60;
  if (!_child->IsIdle() || !_child->IsOnMotherArea() || ++_idleSteps < stepsBetweenErrands) return;
  _idleSteps = 0;
  if (auto* item = ScanDrops ? GetBestDroppable() : nullptr) {
    _child->SetupTargetDroppable(*item);
  } else if (auto* enemy = ScanPlayer ? GetBestPlayer() : nullptr) {
    _child->SetupTargetPlayer(*enemy);
  }
}

DroppableController* KangarooSpawnerController::GetBestDroppable() const {
  const Vec2 ahead = ToVector2(GetObject().Forward());
  const auto& childsInventory = *_child->Get<GameInventoryController>();
  return ChooseItem(GetObject(), _items, [&](const DroppableController& item, Vec3 way) {
    return childsInventory.SupportsCategory(item.SkillProfile()->Category()) &&
           AngleBetween(ahead, ToVector2(way)) >= _angleToAvoidObjects / 2 &&
           !CollisionSpace::Of(GetWorld())
                .Ray(GetObject().Position(), way, way.Length(), MaskOf(Layer::Obstacle));
  });
}

HealthController* KangarooSpawnerController::GetBestPlayer() const {
  const Owner own = Owner::Of(GetObject());
  const auto* sight = Get<VisibilityController>();
  HealthController* healthiest = nullptr;
  for (const Collider* player :
       CollisionSpace::Of(GetWorld()).Overlap(GetObject().Position(), _items.Radius, MaskOf(Layer::Player))) {
    const SceneObject& object = player->GetObject();
    auto* health = object.Get<HealthController>();
    const auto* visibility = object.Get<VisibilityController>();
    if (!health || health->IsDead() || own.IsFriend(object) ||
        (visibility && visibility->IsVisibleBy(sight) == VisibilityStatus::Invisibile))
      continue;
    if (!healthiest || health->CurrentHealth() > healthiest->CurrentHealth()) healthiest = health;
  }
  return healthiest;
}

// If there is no room any more for a potion or consumable, it is lost.
void KangarooSpawnerController::HideChild(InventorySlotType, const SkillProfile* fetched) {
  if (!fetched) return;
  auto& inventory = *Get<GameInventoryController>();
  const SkillCategory category = fetched->Category();
  const bool isWeapon = category != SkillCategory::Potion && category != SkillCategory::Consumable;
  const SkillProfile* held = inventory.GetSkillInSlot(inventory.GetAnySkillSlot(category));
  if (isWeapon && held && fetched->Rarity() <= held->Rarity()) return DropItem(GetObject(), *fetched);
  if (!isWeapon && !inventory.HasFreeSlotOfCategory(category)) return;
  std::optional<SkillProfile> replaced;
  inventory.AddSkill(*fetched, &replaced);
  if (replaced) DropItem(GetObject(), *replaced);
}

// The clock above the player shows when the next child comes.
void KangarooSpawnerController::OnChangeChild(int32_t child) {
  const float seconds = CooldownInTicks().Seconds() * (_childNetId == MatchHasNotBegun ? 2 : 1);
  GetObject().Each<IPlayerSkillCooldown>([&](IPlayerSkillCooldown& clock) {
    child > 0 ? clock.EndPlayerSkillCooldown() : clock.StartPlayerSkillCooldown(seconds);
  });
}

}  // namespace Skelder
