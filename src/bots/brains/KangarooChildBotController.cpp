#include "bots/brains/KangarooChildBotController.h"

#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "core/GameConfig.h"
#include "engine/World.h"
#include "match/MatchRefereeHolder.h"
#include "match/PathFindingController.h"
#include "match/PhysicsHelper.h"
#include "skills/drops/DroppableController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

using enum InventorySlotType;

// What it does for its mother

void KangarooChildBotController::SetupKangarooMother(SceneObject& mother) {
  _mother = &mother;
  Setup({});
  _isSetup = true;
}

void KangarooChildBotController::SetupTargetPlayer(HealthController& player) {
  _playerTarget = &player;
  Aim(&player.GetObject(), FirstWeapon);
  SelectWeapon();
}

void KangarooChildBotController::SetupTargetDroppable(DroppableController& item) {
  RemoveWeapons();
  _droppableTarget = &item;
  _isFetching = true;
}

bool KangarooChildBotController::IsOnMotherArea() const {
  return _mother && DistanceTo(*_mother) < _mother->Get<IKangarooMother>()->ChildRadius();
}

// Its inventory

void KangarooChildBotController::SelectWeapon() {
  _isUsingWeapon = true;
  if (Inventory().HasSkillInSlot(FirstWeapon)) return;
  const auto& skills = Core().Match.GameConfig->SkillsConfig;
  auto spear =
      skills.GetFirstSubCategorySkillObject(SkillCategory::Spear).GetSkillProfile(SkillRarity::Unique);
  if (!spear) return;
  spear->SkillData.Set<NetworkDataType::DropOnDie>(false);  // the spear isn't dropped when the child dies
  Inventory().AddSkill(std::move(*spear));
}

void KangarooChildBotController::RemoveWeapons() {
  for (const auto& [name, slot] : EnumTable(InventorySlotType{}))
    if (Inventory().HasSkillInSlot(slot)) Inventory().RemoveSkillInSlot(slot);
  _isUsingWeapon = false;
}

InventorySlotType KangarooChildBotController::CarriedSlot() const {
  for (InventorySlotType slot : {FirstWeapon, SecondWeapon, ThirdWeapon, FirstPotion, FirstConsumable})
    if (Inventory().HasSkillInSlot(slot) && !(slot == FirstWeapon && _isUsingWeapon)) return slot;
  return None;
}

void KangarooChildBotController::Drop() {
  const InventorySlotType slot = CarriedSlot();
  if (slot == None) return;
  DropItem(GetObject(), *Inventory().GetSkillInSlot(slot));
  Inventory().RemoveSkillInSlot(slot);
}

void KangarooChildBotController::ResetChild() {
  _goingSince.reset();
  _playerTarget = nullptr;
  _isFetching = false;
  Aim(nullptr, None);
  RemoveWeapons();
}

// Movement

bool KangarooChildBotController::IsHurt() const {
  constexpr int32_t NearlyBeaten = 10;
  return Health().CurrentHealth() <= NearlyBeaten;
}

void KangarooChildBotController::GoToMother() {
  constexpr float Arrived = 2;
  if (!_mother) return DestroyChildBot();
  if (_isUsingWeapon) RemoveWeapons();
  if (DistanceTo(*_mother) < Arrived) {
    const InventorySlotType slot = CarriedSlot();
    _mother->Get<IKangarooMother>()->HideChild(slot, Inventory().GetSkillInSlot(slot));
    ResetChild();
    if (IsHurt()) DestroyChildBot();
    return;
  }
  if (!Path().CheckHasPath(_mother->Position())) return DropAndDestroyBot();
  Path().SetTarget(_mother->Position());
  if (!_goingSince) _goingSince = Tick();
}

void KangarooChildBotController::GrabDesiredDroppable() {
  if (!_droppableTarget || !Path().CheckHasPath(_droppableTarget->GetObject().Position()))
    return GoToMother();
  Path().SetTarget(_droppableTarget->GetObject().Position());
}

void KangarooChildBotController::FightTarget() {
  constexpr float Reach = 2.5f, Beside = 1.5f;
  const SceneObject& target = _playerTarget->GetObject();
  if (DistanceTo(target) > Reach) {
    Path().SetTarget(target.Position() + (Position() - target.Position()).Normalized() * Beside);
  } else {
    _attack();
  }
}

// Walks around near its mother, or stays behind her if it finds no path.
void KangarooChildBotController::Stroll() {
  constexpr float Around = 10, Behind = 3;
  Path().SetTarget(PhysicsHelper::GetRandomPointInPlane(GetWorld(), _mother->Position(), Around));
  if (Path().HasPath()) return;
  const Vec2 ahead = ToVector2(_mother->Forward()).Normalized();
  Path().ForceTarget(ToVector3(ToVector2(_mother->Position()) - ahead * Behind));
}

// Its end

void KangarooChildBotController::DropAndDestroyBot() {
  if (!_isSetup) return;
  Drop();
  DestroyChildBot();
}

void KangarooChildBotController::DestroyChildBot() {
  _isSetup = false;
  if (auto* referee = Referee()) referee->TeamManager.RemovePlayer(NetId());
  // Destroy the object later: its health must first tell the clients that it died.
  GetWorld().After(
      0, [child = &GetObject()] { child->GetWorld().Destroy(child); }, &GetObject());
}

// Steps

void KangarooChildBotController::UpdateBlackboard() {
  if (_goingSince) return;
  if (_isFetching && CarriedSlot() != None) GoToMother();
  if (_isUsingWeapon && (!_playerTarget || _playerTarget->IsDead())) ResetChild();
}

Node KangarooChildBotController::CreateBehaviourTree() {
  constexpr float BetweenAttacks = 1;
  const auto attack = [this](bool people) {
    return CooldownNode(*_clock, BetweenAttacks, ActionNode([this, people] { AttackTarget(people); }));
  };
  _attack = RunAllNodes({attack(true), attack(false)});
  return SelectorNode({
      ConditionNode([this] { return !_isSetup; }),
      ConditionNode([this] { return _goingSince.has_value(); }, ActionNode([this] { GoToMother(); })),
      ConditionNode([this] { return IsHurt(); }, ActionNode([this] {
                      Drop();
                      GoToMother();
                    })),
      CooldownNode(*_clock, 2,
                   ConditionNode([this] { return CheckIfInDamageableRange(); },
                                 ActionNode([this] { ChangeToRandomPositionAwayFromBomb(); }))),
      ConditionNode([this] { return static_cast<bool>(_playerTarget); },
                    ActionNode([this] { FightTarget(); })),
      ConditionNode([this] { return _isFetching; }, ActionNode([this] { GrabDesiredDroppable(); })),
  });
}

void KangarooChildBotController::FixedUpdateLoop() {
  constexpr Ticks LongestWay(600), LongestWayWhenHurt(300);
  // A team-mate can stand on the place to which the child strolls, and the child doesn't push it away.
  constexpr float CloseEnough = 1.2f;
  if (!_isSetup) return;
  Think();
  if (!_isSetup) return;
  WalkAction();
  if (!_mother) return DropAndDestroyBot();
  if (IsIdle() && (!Path().HasPath() || Path().DistanceToTarget() < CloseEnough)) Stroll();
  if (_goingSince && Tick() - *_goingSince >= (IsHurt() ? LongestWayWhenHurt : LongestWay))
    return DropAndDestroyBot();
  if (!IsOnMotherArea()) ResetChild();
}

}  // namespace Skelder
