#include "Person.h"

#include <algorithm>
#include <cmath>

#include "bots/setup/BotsMatch.h"
#include "characters/HealthController.h"
#include "characters/MovementController.h"
#include "characters/PlayerController.h"
#include "characters/PlayerObject.h"
#include "characters/VisibilityController.h"
#include "core/Layers.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/CollisionSpace.h"
#include "input/GameInputs.h"
#include "match/BiomeManager.h"
#include "match/PathFindingController.h"
#include "net/ServerSpawnController.h"
#include "net/TimeMachineTransformController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

using enum NetworkDataType;

namespace {

// Closer to a rival, a person doesn't stand still for an aim or its lookout.
constexpr float TooNear = 6;

// How well a person plays. The bots' settings against other bots apply, because a person only meets bots.
BotProfileConfig ProfileOf(PersonSkill skill) {
  BotProfileConfig profile;
  profile.MaxAttackBotDistance = 40;
  profile.AttackBotTargetProbExponent = 1;
  profile.ScanPlayerRange = 30;  // the screen limits it further
  profile.SelectTargetInGrassProb = profile.SelectPotionProb = profile.SelectWeaponProb = 1;
  profile.DroppableCheckPlayerRange = 5;
  profile.DistancePointsThreshold = 0;
  profile.TargetMaxPoints = 7;
  profile.HealthPoints = 10;
  profile.LowHealthThreshold = 900;
  profile.CheckInsideDamageArea = 0.9f;
  profile.UseConsumableCooldown = 1.5f;
  profile.StickerChance = 0;
  const bool isGood = skill == PersonSkill::Good;
  profile.AttackBotAngleError = isGood ? 8 : 16;
  profile.AttackBotPastTick = 20;
  profile.AttackPlayerPastTick = 8;  // a charged aim follows any target more closely
  profile.AttackBotCooldownInSec = isGood ? 0.7f : 1.2f;
  profile.ScanTargetCooldown = isGood ? 0.6f : 1;
  profile.ReactionTimeAfterSetTarget = isGood ? 0.4f : 0.6f;
  profile.DoHealProb = isGood ? 0.5f : 0.2f;
  profile.SpecialProb = isGood ? 0.3f : 0.1f;
  profile.ScanDropRange = isGood ? 16 : 12;
  return profile;
}

float SecondsUntilHit(const SkillProfile& special) {
  return static_cast<float>(special.Get<Duration>() + special.Get<EndDelay>()) / 1000;
}

}  // namespace

Person::Person(PersonSkill skill) : SpeciesBotController({}), _skill(skill) {
  Setup(ProfileOf(skill));
}

SceneObject& Person::Join(BotsMatch& match, const CharacterObject& animal, PersonSkill skill) {
  World& world = match.GetWorld();
  SceneObject& bot = *match.Referee().InGamePlayers().front();
  const Vec3 place = bot.Position();
  PlayerProfile profile = bot.Get<PlayerController>()->PlayerProfile();
  profile.CharacterKey = animal.Key;
  bot.Get<HealthController>()->Defeat(nullptr, ChangeHealthOrigin::Unknown);

  SceneObject& person = CreatePlayerObject(world, animal, place);
  auto& controller = *person.Get<PlayerController>();
  controller.Setup(profile, false);
  person.Add<Person>(skill);
  ServerSpawnController::Of(world).SpawnObject(person);
  match.Referee().AddPlayer(person, nullptr);
  return person;
}

// The referee would give a person a spectator and a result. This one has no connection for them, so it leaves
// the match like a bot.
void Person::OnDied(SceneObject*) {
  auto& controller = *Get<PlayerController>();
  controller.Setup(controller.PlayerProfile(), true);
}

void Person::AwakeCallback() {
  SpeciesBotController::AwakeCallback();
  _steps = &GetObject().Add<PathFindingController>();
}

// What it sees

bool Person::IsOnScreen(Vec3 place) const {
  constexpr float Height = 9, Width = 11.5f;  // half of the screen
  const float seen = std::max<float>(Height, Get<VisibilityController>()->AdditionalRangeVisibility());
  const Vec3 way = place - Position();
  return std::abs(way.z) < seen && std::abs(way.x) < seen * Width / Height;
}

bool Person::IsAValidTarget(const SceneObject& player) const {
  return SpeciesBotController::IsAValidTarget(player) && IsOnScreen(player.Position());
}

std::vector<const SceneObject*> Person::FindRivals() const {
  std::vector<const SceneObject*> rivals;
  for (const Collider* collider :
       CollisionSpace::Of(GetWorld()).Overlap(Position(), Profile().ScanPlayerRange, MaskOf(Layer::Player))) {
    const SceneObject& player = collider->GetObject();
    const auto* health = player.Get<HealthController>();
    const auto* visibility = player.Get<VisibilityController>();
    if (health && !health->IsDead() && IsAValidTarget(player) &&
        visibility->IsVisibleBy(Get<VisibilityController>()) != VisibilityStatus::Invisibile)
      rivals.push_back(&player);
  }
  return rivals;
}

bool Person::IsWeaker(const SceneObject& rival) const {
  const int weapons = Inventory().GetWeaponsCount();
  const float share = weapons == 0 ? 0 : weapons == 1 ? 0.5f : 0.9f;
  return static_cast<float>(rival.Get<HealthController>()->CurrentHealth()) <
         share * static_cast<float>(Health().CurrentHealth());
}

// Where it goes

float Person::NearestTo(Vec3 place, const std::vector<const SceneObject*>& rivals) {
  float nearest = Nobody;
  for (const SceneObject* rival : rivals) nearest = std::min(nearest, Distance(rival->Position(), place));
  return nearest;
}

void Person::Walk() {
  if (Tick() >= _nextDecision) Decide();
  if (!_goal) return SpeciesBotController::Walk();
  _steps->SetTarget(*_goal);
  if (_steps->HasPath()) Get<MovementController>()->Move(MoveGameInput(_steps->GetMoveDirection(), Tick()));
}

void Person::Decide() {
  _nextDecision = Tick() + Ticks(Random().Range(15, 30));
  const auto rivals = FindRivals();
  _hunts = rivals.size() == 1 && IsWeaker(*rivals.front());
  _nearest = NearestTo(Position(), rivals);
  const bool eats = Special().SubCategory() == SkillSubCategory::GrassRecoverySpecial && IsSpecialReady() &&
                    IsHurtBy(Special().Get<Heal>());
  _goal.reset();
  // A person who wants to walk on ends its lookout with that.
  if (IsInUse(SkillSubCategory::WideRange) && (rivals.empty() || _nearest < TooNear))
    Send(CancelSkillGameInput(InventorySlotType::Special));
  if (IsGoingBack()) return;
  if (!rivals.empty()) {
    _goal = ChoosePlace(rivals);
  } else if (eats) {
    _goal = FindBush();
  }
}

Vec3 Person::Around(float turns, float distance) const {
  const float angle = 2 * Pi * turns;
  return Position() + Vec3{std::cos(angle), 0, std::sin(angle)} * distance;
}

// Chooses among the places around it, so that it never stands still in a fight.
std::optional<Vec3> Person::ChoosePlace(const std::vector<const SceneObject*>& rivals) const {
  constexpr int Directions = 12;
  constexpr float Step = 3, Flight = 7, OnMesh = 0.5f;
  const float first = Random().Value(), wished = WishedDistance();
  std::optional<Vec3> best;
  float bestWorth = std::numeric_limits<float>::lowest();
  for (int i = 0; i < Directions; i++) {
    const Vec3 place = Around(first + static_cast<float>(i) / Directions, _hunts ? Step : Flight);
    if (!Navigation::Of(GetWorld()).NearestPoint(place, OnMesh) || !IsRedZoneSafe(place, 1) ||
        Core().BiomeManager->GetBiome(place).Type == BiomeType::Water || CheckPointInsideBombRange(place))
      continue;
    const float nearest = NearestTo(place, rivals);
    const float worth = _hunts ? -std::abs(nearest - wished) : nearest;
    if (worth <= bestWorth) continue;
    bestWorth = worth;
    best = place;
  }
  return best;
}

// Returns a distance at which all weapons that are ready reach the prey. While it reloads, the person stays
// away.
float Person::WishedDistance() const {
  constexpr float Away = 10, Sure = 0.7f;
  float distance = Away;
  for (InventorySlotType slot : GameInventoryController::WeaponsSlots)
    if (Inventory().CanAimSkill(slot)) distance = std::min(distance, Sure * Inventory().AimRange(slot));
  return distance;
}

std::optional<Vec3> Person::FindBush() const {
  constexpr float Farthest = 15, Between = 1.5f;
  constexpr int Directions = 12;
  for (float away = 0; away < Farthest; away += Between) {
    for (int i = 0; i < Directions; i++) {
      const Vec3 place = Around(static_cast<float>(i) / Directions, away);
      if (IsBush(Core().BiomeManager->GetBiome(place).Type) && IsRedZoneSafe(place, Border)) return place;
    }
  }
  return std::nullopt;
}

// Its special

const SkillProfile& Person::Special() const {
  return *Inventory().GetSkillInSlot(InventorySlotType::Special);
}

bool Person::IsInUse(SkillSubCategory special) const {
  return Special().SubCategory() == special && Inventory().IsDynamicSkillInUse(special);
}

bool Person::IsHurtBy(int32_t points) const {
  return Health().MaxHealth() - Health().CurrentHealth() >= points;
}

int Person::ReadyWeapons() const {
  return static_cast<int>(
      std::ranges::count_if(GameInventoryController::WeaponsSlots,
                            [&](InventorySlotType slot) { return Inventory().CanAimSkill(slot); }));
}

bool Person::IsReloading() const {
  return ReadyWeapons() < Inventory().GetWeaponsCount();
}

// Returns where a rival will be if it walks on.
Vec3 Person::PlaceIn(const SceneObject& rival, float seconds) const {
  constexpr Ticks Watched(12);
  const Vec3 before = TimeMachineTransformController::PositionAt(rival, Tick() - Watched);
  return rival.Position() + (rival.Position() - before) * (seconds / Watched.Seconds());
}

bool Person::Reaches(InventorySlotType weapon, float distance) const {
  return distance < Inventory().AimRange(weapon) &&
         (_nearest > TooNear || !Inventory().IsDynamicAimSkill(weapon));
}

// A good player aims ahead of a target that walks.
Vec2 Person::RememberedWayTo(const SceneObject& target, int32_t pastTicks) const {
  constexpr float ShotSpeed = 40;  // units a second
  if (_skill == PersonSkill::Casual) return SpeciesBotController::RememberedWayTo(target, pastTicks);
  return ToVector2(PlaceIn(target, DistanceTo(target) / ShotSpeed) - Position());
}

// A shot ends some specials. An invisible person first gets away or comes near, and a turtle reloads in its
// shell.
float Person::GetAttackProb() const {
  constexpr float Near = 4;
  const bool waits = (IsInUse(SkillSubCategory::Invisibility) && (!_hunts || DistanceTo(*Target()) > Near)) ||
                     (IsInUse(SkillSubCategory::Immunity) && IsReloading());
  return waits ? 0 : SpeciesBotController::GetAttackProb();
}

bool Person::CheckUseSpecial() {
  return IsSpecialReady() && IsMomentFor(Special());
}

// An animal with a new kind of special needs a case here. Without it, the special is used on any target.
bool Person::IsMomentFor(const SkillProfile& special) const {
  constexpr float Near = 5;
  constexpr Ticks JustNow(30);
  const bool isThreatened = !_hunts && _nearest < Near, isBeingHit = Tick() - _lastHit < JustNow;
  const float distance = Target() ? DistanceTo(*Target()) : Nobody;
  switch (special.SubCategory()) {
    case SkillSubCategory::Dash:
    case SkillSubCategory::DoubleDash:  // to get away, or to the prey
      return isThreatened || (_hunts && distance > WishedDistance() + Near);
    case SkillSubCategory::Immunity:
      return isBeingHit && IsReloading();
    case SkillSubCategory::Invisibility:
      return isThreatened || (isBeingHit && !_hunts);
    case SkillSubCategory::GrassRecoverySpecial:
      return IsHurtBy(special.Get<Heal>()) && !Target() && !isBeingHit;
    case SkillSubCategory::WideRange:
      return ReadyWeapons() > 0 && distance > 2 * Near && distance < 4 * Near && !isBeingHit;
    case SkillSubCategory::JumpAttack: {  // always leaps the whole way
      const float seconds = SecondsUntilHit(special), leap = special.Get<Speed, float>() * seconds;
      return Target() && std::abs(Distance(PlaceIn(*Target(), seconds), Position()) - leap) <
                             special.Get<Radius, float>() / 2;
    }
    case SkillSubCategory::RoarGunSpecial:
      return distance < special.Get<Range, float>() * 0.6f && ReadyWeapons() >= 2;
    case SkillSubCategory::DashLifeSteal:
      return distance < special.Get<Range, float>() * 0.8f;
    case SkillSubCategory::SlowShootSpecial:
      return ReadyWeapons() > 0 && Target();
    case SkillSubCategory::EggLandmineSpecial:
      return _nearest < Near;
    default:
      return Target();
  }
}

void Person::UseSpecial() {
  constexpr Ticks AimPause(30);
  const SkillSubCategory kind = Special().SubCategory();
  const bool attacks = kind == SkillSubCategory::JumpAttack || kind == SkillSubCategory::RoarGunSpecial ||
                       kind == SkillSubCategory::DashLifeSteal;
  Vec2 direction = (_goal ? *_steps : Path()).GetMoveDirection();
  if (attacks && Target()) direction = ToVector2(PlaceIn(*Target(), SecondsUntilHit(Special())) - Position());
  HideAimAction(AimPause);
  PressSpecial(direction.Normalized());
}

}  // namespace Skelder
