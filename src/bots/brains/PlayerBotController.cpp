#include "bots/brains/PlayerBotController.h"

#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "engine/World.h"
#include "input/GameInputController.h"
#include "match/MatchRefereeHolder.h"
#include "match/PathFindingController.h"
#include "match/RedZoneController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

void PlayerBotController::AwakeCallback() {
  // Only bots need to find paths, so they add the component themselves.
  _pathFindingController = &GetObject().GetOrAdd<PathFindingController>();
  _healthController = Get<HealthController>();
}

void PlayerBotController::StartCallback() {
  _redZoneController = GetWorld().FindFirst<RedZoneController>();
  _clock.emplace(TreeClock{Tick(), Random()});
  _behaviourTree.emplace(
      *_clock, 0.1f, [this] { UpdateBlackboard(); }, CreateBehaviourTree());
}

void PlayerBotController::OnMatchFinished() {
  GetWorld().Destroy(this);
}

void PlayerBotController::FixedUpdateLoop() {
  if (_healthController->IsDead()) {
    _helpingTeamMember = nullptr;
    return;
  }
  Think();
  if (!_botProfile.DisableWalk) Walk();
  if (Random().Value() <= _botProfile.StickerChance) Send(StickerGameInput(ChooseSticker()));
  if (_ticksDoingDynamicAim) DoDynamicAim();
}

void PlayerBotController::Walk() {
  ChangeToRandomClosestPosition();
  WalkAction();
}

void PlayerBotController::Think() {
  _clock->Now = Tick();
  _behaviourTree->Run();
}

Node PlayerBotController::CreateBehaviourTree() {
  auto attack = [this](float seconds, bool people) {
    return CooldownNode(*_clock, seconds, ActionNode([this, people] {
      ChooseEquippedWeapon();
      AttackTarget(people);
    }));
  };
  return RunAllNodes({
      ConditionNode([this] { return MayAttack(); },
                    RunAllNodes({attack(_botProfile.AttackPlayerCooldownInSec, true),
                                 attack(_botProfile.AttackBotCooldownInSec, false)})),
      ConditionNode(
          [this] {
            return _healthController->CurrentHealth() < _botProfile.LowHealthThreshold && HasPotion();
          },
          RandomNode(*_clock, _botProfile.DoHealProb, ActionNode([this] { Send(HealGameInput(Tick())); }))),
      SelectorNode({
          [this] { return GoSaveTeamPlayer(); },
          ConditionNode([this] { return IsGoingBack(); }, ActionNode([this] { GoToSafeAreaAction(); })),
          CooldownNode(*_clock, 0.5f,
                       ConditionNode([this] { return CheckIfInDamageableRange(); },
                                     ActionNode([this] { ChangeToRandomPositionAwayFromBomb(); }))),
          [this] { return GrabDesired(Wish::Potion); },
          [this] { return GrabDesired(Wish::Weapon); },
          [this] { return GrabDesired(Wish::Consumable); },
      }),
      ConditionNode([this] { return HasMatchBegun() && CheckUseSpecial(); },
                    RandomNode(*_clock, _botProfile.SpecialProb, ActionNode([this] { UseSpecial(); }))),
  });
}

void PlayerBotController::UpdateBlackboard() {
  // A bot that never walks can't collect items.
  if (!_botProfile.DisableWalk && IsDue(_nextItemScan, 0.3f, 0.5f)) ChooseItems();
  const float scan = _botProfile.ScanTargetCooldown, consumables = _botProfile.UseConsumableCooldown;
  if (IsDue(_nextTargetScan, 0.95f * scan, 1.05f * scan)) ChooseTarget();
  if (IsDue(_nextConsumables, 0.95f * consumables, 1.05f * consumables)) TryUseConsumables();
}

bool PlayerBotController::IsDue(Skelder::Tick& next, float fromSeconds, float toSeconds) const {
  if (Tick() < next) return false;
  next = Tick() + Ticks::RoundedFromSeconds(Random().Range(fromSeconds, toSeconds));
  return true;
}

// Bots don't attack during the first five seconds, so that people can look around.
bool PlayerBotController::HasMatchBegun() const {
  const MatchReferee* referee = Referee();
  return referee && referee->TicksSinceMatchStarted() > Ticks(300);
}

StickerType PlayerBotController::ChooseSticker() {
  return static_cast<StickerType>(Random().Range(static_cast<int32_t>(StickerType::Angry),
                                                 static_cast<int32_t>(StickerType::Friends) + 1));
}

bool PlayerBotController::IsAValidTarget(const SceneObject& player) const {
  const auto* other = player.Get<PlayerController>();
  return other && !Core().Match.RefereeHolder->IsSameTeam(*Get<PlayerController>(), *other);
}

GameInventoryController& PlayerBotController::Inventory() const {
  return *Get<GameInventoryController>();
}
MatchReferee* PlayerBotController::Referee() const {
  return Core().Match.RefereeHolder->MatchReferee();
}
uint32_t PlayerBotController::NetId() const {
  return Get<PlayerController>()->NetId();
}
BotRules::Fighter PlayerBotController::KindOf(const SceneObject& player) {
  const auto* controller = player.Get<PlayerController>();
  if (!controller || !controller->IsBot()) return BotRules::Fighter::Person;
  return controller->IsGuard() ? BotRules::Fighter::Guard : BotRules::Fighter::Bot;
}

void PlayerBotController::Send(const GameInput& input) {
  Get<GameInputController>()->AddInput(input, true);
}

}  // namespace Skelder
