#include <algorithm>
#include <array>

#include "bots/brains/PlayerBotController.h"
#include "bots/setup/BotMarkers.h"
#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "core/Layers.h"
#include "engine/World.h"
#include "engine/physics/CollisionSpace.h"
#include "input/GameInputs.h"
#include "match/MatchRefereeHolder.h"
#include "match/PathFindingController.h"
#include "skills/drops/DroppableController.h"
#include "skills/drops/ItemChoice.h"
#include "skills/inventory/GameInventoryController.h"

// How a bot collects and uses items, and how it helps its team.
namespace Skelder {

// Items on the ground

PlayerBotController::Wish PlayerBotController::KindOfWish(const SkillProfile& item) {
  switch (item.Category()) {
    case SkillCategory::Potion:
      return Wish::Potion;
    case SkillCategory::Consumable:
      return Wish::Consumable;
    default:
      return Wish::Weapon;
  }
}

void PlayerBotController::ChooseItems() {
  std::array<Collider*, 50> near;
  const size_t count = CollisionSpace::Of(GetWorld())
                           .Overlap(Position(), _botProfile.ScanDropRange, MaskOf(Layer::Droppable), near);
  const auto items = std::span(near).first(count);
  if (Random().Value() <= _botProfile.SelectWeaponProb) ChooseItem(Wish::Weapon, items);
  if (Random().Value() <= _botProfile.SelectPotionProb) ChooseItem(Wish::Potion, items);
  ChooseItem(Wish::Consumable, items);
}

void PlayerBotController::ChooseItem(Wish wish, std::span<Collider* const> items) {
  Ref<DroppableController>& desired = _wishes[static_cast<size_t>(wish)];
  const DroppableController* before = desired.Get();
  DroppableController* best = nullptr;
  for (const Collider* collider : items) {
    auto* item = collider->GetObject().Get<DroppableController>();
    if (!item || !item->SkillProfile() || KindOfWish(*item->SkillProfile()) != wish) continue;
    // The items are sorted by distance. A weapon further away wins if it is rarer. Among equally rare
    // weapons, the bot keeps the one that it has chosen before; otherwise it would walk to and fro between
    // them.
    const int better = best ? item->SkillProfile()->CompareRarity(*best->SkillProfile()) : 1;
    const bool isPreferred = better > 0 || (better == 0 && item == before);
    if (best && !(wish == Wish::Weapon && isPreferred)) continue;
    const Vec3 place = item->GetObject().Position();
    if (!IsImprovement(Inventory(), *item->SkillProfile()) || !IsRedZoneSafe(place, Border) ||
        CheckPointInsideBombRange(place) || IsAnyoneElseNear(place))
      continue;
    // Finding a path costs the most, so it comes last. GrabDesired checks the item that the bot is already
    // walking to.
    if (item == before || _pathFindingController->CheckHasPath(place)) best = item;
  }
  desired = best;
}

bool PlayerBotController::IsAnyoneElseNear(Vec3 place) const {
  const auto players = CollisionSpace::Of(GetWorld())
                           .Overlap(place, _botProfile.DroppableCheckPlayerRange, MaskOf(Layer::Player));
  return std::ranges::any_of(players,
                             [&](const Collider* player) { return &player->GetObject() != &GetObject(); });
}

bool PlayerBotController::HasWish() const {
  return std::ranges::any_of(_wishes, [](const auto& item) { return static_cast<bool>(item); });
}

bool PlayerBotController::GrabDesired(Wish wish) {
  Ref<DroppableController>& desired = _wishes[static_cast<size_t>(wish)];
  if (!desired) return false;
  const Vec3 place = desired->GetObject().Position();
  // On the way, a potion or another bot may have changed what the bot needs, or a chameleon has pulled the
  // item to where no way leads.
  const bool isWanted = desired->SkillProfile() && IsImprovement(Inventory(), *desired->SkillProfile()) &&
                        IsRedZoneSafe(place, Border);
  if (isWanted) _pathFindingController->SetTarget(place);
  if (!isWanted || !_pathFindingController->CanReachTarget()) desired = nullptr;
  return true;
}

// What it carries

bool PlayerBotController::HasPotion() const {
  return Inventory().HasSkillInSlot(InventorySlotType::FirstPotion) ||
         Inventory().HasSkillInSlot(InventorySlotType::SecondPotion);
}

void PlayerBotController::TryUseConsumables() {
  UseTrap() || UseShield() || UseBox();
  UseConsumable(SkillSubCategory::Barrel);
}

bool PlayerBotController::UseTrap() {
  const bool isInPlace = std::ranges::any_of(GetWorld().FindByTag("TrapArea"), [&](const SceneObject* area) {
    const auto* point = area->Get<BotAreaPoint>();
    return point && point->IsPointInside(Position());
  });
  return isInPlace && UseConsumable(SkillSubCategory::Trap);
}

bool PlayerBotController::UseShield() {
  const bool isProtected = _healthController->MaxShield() > 0 &&
                           _healthController->CurrentShield() * 2 >= _healthController->MaxShield();
  return !isProtected && UseConsumable(SkillSubCategory::BulletProof);
}

// Puts the box between the bot and what threatens it.
bool PlayerBotController::UseBox() {
  constexpr float Danger = -1;
  if (SlotOf(SkillSubCategory::DestructibleBox) == InventorySlotType::None) return false;
  const auto [score, point] = GetPointToMove();
  if (score >= Danger) return false;
  Send(MoveGameInput(ToVector2(Position() - point), Tick()));
  return UseConsumable(SkillSubCategory::DestructibleBox);
}

InventorySlotType PlayerBotController::SlotOf(SkillSubCategory consumable) const {
  for (InventorySlotType slot : {InventorySlotType::FirstConsumable, InventorySlotType::SecondConsumable}) {
    const SkillProfile* skill = Inventory().GetSkillInSlot(slot);
    if (skill && skill->SubCategory() == consumable) return slot;
  }
  return InventorySlotType::None;
}

bool PlayerBotController::UseConsumable(SkillSubCategory consumable) {
  const InventorySlotType slot = SlotOf(consumable);
  if (slot == InventorySlotType::None) return false;
  Send(ConsumableGameInput(Tick(), slot));
  return true;
}

// Team

bool PlayerBotController::GoSaveTeamPlayer() {
  constexpr Ticks BetweenDecisions(32);
  if (Tick() < _nextHelp) return HelpingTeamMember() != nullptr;
  _nextHelp = Tick() + BetweenDecisions;
  _helpingTeamMember = nullptr;
  const MatchReferee* referee = Referee();
  if (!referee || referee->TeamManager.TeamSize() < 2) return false;
  const auto team = referee->TeamManager.GetTeamObjects(NetId(), false);
  for (SceneObject* member : team) {
    if (member == &GetObject() || !CanSave(*member, team)) continue;
    _pathFindingController->SetTarget(member->Position());
    _helpingTeamMember = member;
    return true;
  }
  return false;
}

bool PlayerBotController::CanSave(const SceneObject& member, std::span<SceneObject* const> team) const {
  constexpr float Beside = 4;
  const auto* health = member.Get<HealthController>();
  if (!health || !health->IsOnGround() || !IsRedZoneSafe(member.Position(), 0)) return false;
  const bool isAnotherNearer = std::ranges::any_of(team, [&](const SceneObject* other) {
    const auto* brain = other == &GetObject() ? nullptr : other->Get<PlayerBotController>();
    return brain && brain->HelpingTeamMember() == &member && brain->DistanceTo(member) < DistanceTo(member);
  });
  if (isAnotherNearer) return false;
  if (DistanceTo(member) <= Beside) return true;
  const auto around =
      CollisionSpace::Of(GetWorld())
          .Overlap(member.Position(), _botProfile.HelpTeamCheckPlayerRange, MaskOf(Layer::Player));
  return std::ranges::none_of(around, [&](const Collider* player) {
    const auto* other = player->GetObject().Get<PlayerController>();
    return other && !Core().Match.RefereeHolder->IsSameTeam(*Get<PlayerController>(), *other);
  });
}

}  // namespace Skelder
