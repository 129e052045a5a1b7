/*
 * Picks a bot's target from the players around it and turns that choice into the same kind of
 * inputs that aim and fire a weapon. ChooseTarget sets the target and the tick from which the
 * reaction time runs, and MayAttack tests both. AttackTarget then shoots at once, asks for an
 * automatic aim, or starts a charged aim that DoDynamicAim carries on call by call until it fires.
 */
#include <algorithm>

#include "bots/brains/PlayerBotController.h"
#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "characters/VisibilityController.h"
#include "core/CollectionExtensions.h"
#include "core/Layers.h"
#include "engine/World.h"
#include "engine/physics/CollisionSpace.h"
#include "input/GameInputController.h"
#include "match/GeometryUtils.h"
#include "net/TimeMachineTransformController.h"
#include "skills/PlayerOwner.h"
#include "skills/inventory/GameInventoryController.h"

// How a bot chooses its target, aims and shoots.
namespace Skelder {

using enum NetworkDataType;
using BotRules::Fighter;

// The lowest score wins, and the first candidate found wins a tie. Finding nobody clears the
// target and hides the aim.
void PlayerBotController::ChooseTarget() {
  SceneObject* best = nullptr;
  double bestScore = std::numeric_limits<double>::max();
  for (const Collider* collider :
       CollisionSpace::Of(GetWorld())
           .Overlap(Position(), _botProfile.ScanPlayerRange, MaskOf(Layer::Player))) {
    SceneObject& candidate = collider->GetObject();
    const auto* health = candidate.Get<HealthController>();
    if (&candidate == &GetObject() || !health || health->IsDead()) continue;
    if (!IsAValidTarget(candidate) || !IsNoticed(candidate)) continue;
    const double score = BotRules::TargetScore(DistanceTo(candidate), KindOf(candidate) == Fighter::Guard,
                                               _botProfile, Random());
    if (score >= bestScore) continue;
    bestScore = score;
    best = &candidate;
  }
  if (!best) {
    HideAimAction({});
  } else {
    AddAimAction(best->Position() - Position());
    // This must compare with the old target, so `_target` is set only afterwards. Keeping the same
    // target doesn't restart the reaction time.
    if (best != Target()) _reactsFrom = Tick();
  }
  _target = best;
}

// An invisible candidate can be noticed only through its barrels, and one in grass only by a
// chance that is drawn anew on each call. So a bot can lose a target in grass at its next scan.
bool PlayerBotController::IsNoticed(const SceneObject& candidate) const {
  const auto* visibility = candidate.Get<VisibilityController>();
  if (!visibility) return true;
  if (visibility->IsVisibleBy(Get<VisibilityController>()) == VisibilityStatus::Invisibile)
    return IsNoticedByItsBarrels(candidate);
  return !visibility->HasType(VisibilityType::Grass) ||
         Random().Value() <= _botProfile.SelectTargetInGrassProb;
}

// A barrel that a hidden player has put down makes bots nearby notice that player.
bool PlayerBotController::IsNoticedByItsBarrels(const SceneObject& candidate) const {
  constexpr float Near = 10;
  // The distance is that to the player, not to the barrel. At 4 units the chance is 0.6 for each
  // barrel of that player, and from 10 units on it is none.
  const float chance = 1 - DistanceTo(candidate) / Near;
  if (chance <= 0) return false;
  const uint32_t id = candidate.Get<PlayerController>()->NetId();
  return std::ranges::any_of(GetWorld().FindByTag("Barrel"), [&](const SceneObject* barrel) {
    const auto* owner = barrel->Get<IPlayerOwner>();
    return owner && owner->GetOwnerId() == id && Random().Value() < chance;
  });
}

void PlayerBotController::AddAimAction(Vec3 direction) {
  if (Tick() >= _notAimUntilTick)
    Send(AimGameInput(ToVector2(direction).Normalized(), _equippedWeapon, false, true));
}

// Aim inputs from AddAimAction are held back until the pause is over. A pause of zero lets the bot
// aim again in the same tick.
void PlayerBotController::HideAimAction(Ticks pause) {
  _notAimUntilTick = Tick() + pause;
  Send(AimHideGameInput());
}

bool PlayerBotController::MayAttack() const {
  return Target() && HasMatchBegun() &&
         Tick() - _reactsFrom > Ticks::TruncatedFromSeconds(_botProfile.ReactionTimeAfterSetTarget);
}

// The slot must hold a skill, since the result is used without a check. ChooseEquippedWeapon
// therefore asks CanUseSkill first.
bool PlayerBotController::Reaches(InventorySlotType weapon, float distance) const {
  return distance < Inventory().GetSkillInSlot(weapon)->Get<Range, float>();
}

void PlayerBotController::ChooseEquippedWeapon() {
  if (!Target()) return;
  const float distance = DistanceTo(*Target());
  std::vector<InventorySlotType> ready;
  for (InventorySlotType slot : GameInventoryController::WeaponsSlots)
    if (Inventory().CanUseSkill(slot) && Reaches(slot, distance)) ready.push_back(slot);
  _equippedWeapon = CollectionExtensions::RandomOf(Random(), ready);
}

// Needs a target; AttackTarget checks for one before it calls this.
float PlayerBotController::GetAttackProb() const {
  return BotRules::AttackChance(KindOf(GetObject()), KindOf(*Target()), DistanceTo(*Target()), _botProfile);
}

// `attackPlayer` says which branch is calling: one handles only people, the other everyone else,
// guards included. A call for the wrong kind does nothing.
void PlayerBotController::AttackTarget(bool attackPlayer) {
  const SceneObject* target = Target();
  if (!target || Random().Value() > GetAttackProb()) return;
  if (attackPlayer != (KindOf(*target) == Fighter::Person)) return;
  const SkillProfile* skill = Inventory().GetSkillInSlot(_equippedWeapon);
  if (!skill) return;
  if (Inventory().IsDynamicAimSkill(_equippedWeapon)) {
    const auto longest = Ticks::TruncatedFromMilliseconds(skill->Get<Duration>());
    const ChargedAim aim = PlanAim(longest);
    // With a longest aim of 60 ticks and a pause of 120, the reaction time starts 180 ticks from
    // now, even if the aim itself turns out shorter.
    _reactsFrom = Tick() + longest + aim.Pause;  // the bot is busy while it aims
    _ticksDoingDynamicAim = aim.Length.Count;
    // The slot is remembered because ChooseEquippedWeapon can change `_equippedWeapon` while the
    // aim goes on.
    _dynamicSlot = _equippedWeapon;
  } else if (Inventory().IsAimShootSkill(_equippedWeapon)) {
    if (Inventory().CanUseSkill(_equippedWeapon))
      Get<GameInputController>()->AddAutoAimInput(_equippedWeapon);
  } else {
    Shoot(*target, *skill);
  }
}

// The aim lasts a random time from half of the longest one upwards, so charged shots don't all
// come after the same delay.
PlayerBotController::ChargedAim PlayerBotController::PlanAim(Ticks longest) const {
  return {.Length = Ticks(Random().Range(longest.Count / 2, longest.Count)), .Pause = Ticks(120)};
}

int32_t PlayerBotController::PastTicksFor(const SceneObject& target) const {
  return KindOf(target) == Fighter::Person ? _botProfile.AttackPlayerPastTick : _botProfile.AttackBotPastTick;
}

// Leads from where the bot is now to where the target was some ticks ago, so shots trail behind a
// moving target.
Vec2 PlayerBotController::RememberedWayTo(const SceneObject& target, int32_t pastTicks) const {
  return ToVector2(TimeMachineTransformController::PositionAt(target, Tick() - Ticks(pastTicks), true) -
                   Position());
}

void PlayerBotController::Shoot(const SceneObject& target, const SkillProfile& skill) {
  const Fighter kind = KindOf(target);
  const Vec2 way = RememberedWayTo(target, PastTicksFor(target));
  const auto* health = target.Get<HealthController>();
  // 0 at full health and 1 at none. The lower limit of 1 avoids a division by zero.
  const float lostHealth =
      1 - static_cast<float>(health->CurrentHealth()) / static_cast<float>(std::max(health->MaxHealth(), 1));
  const float error = BotRules::AimError(kind, lostHealth, _botProfile, Random());
  Vec2 direction = ToVector2(GeometryUtils::RotatePointAroundPoint(ToVector3(way.Normalized()), error, {}));
  // The length of a bomb's direction says how far it flies.
  if (skill.Category() == SkillCategory::Bomb)
    direction *= std::min(way.Length() / Inventory().AimRange(_equippedWeapon), 1.f);
  Send(AimHideGameInput(Ticks(30)));
  Send(ShootGameInput(Tick(), direction, _equippedWeapon, {}, false));
}

// Call this only while `_ticksDoingDynamicAim` has a value. A count of 3 gives three aim inputs,
// and the fourth call fires. Losing the target or the skill in the slot ends the aim early, and
// the shot is still sent.
void PlayerBotController::DoDynamicAim() {
  const SceneObject* target = Target();
  const int32_t left = --*_ticksDoingDynamicAim;
  // The delay for people is used here for each kind of target. Without a target, the shot goes
  // diagonally, as there is no way to follow.
  const Vec2 direction = target ? RememberedWayTo(*target, _botProfile.AttackPlayerPastTick) : Vec2{1, 1};
  if (target && left >= 0 && Inventory().HasSkillInSlot(_dynamicSlot)) {
    Send(AimDynamicGameInput(direction.Normalized(), _dynamicSlot, false, true));
    return;
  }
  // Clearing the count ends the charged aim, so it has to be set again by AttackTarget before the
  // next one.
  _ticksDoingDynamicAim.reset();
  Send(AimHideDynamicGameInput(_dynamicSlot, !KeepsNarrowedCone(), {}));
  Send(ShootGameInput(Tick(), direction.Normalized(), _dynamicSlot, {}, false));
}

}  // namespace Skelder
