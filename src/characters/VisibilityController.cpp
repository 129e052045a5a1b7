#include "characters/VisibilityController.h"

#include <algorithm>

#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "core/Layers.h"
#include "engine/physics/CollisionSpace.h"
#include "match/MatchRefereeHolder.h"
#include "net/NetworkProximityController.h"

namespace Skelder {

namespace {
constexpr float RadiusOutside = 0.3f;  // while the object isn't in a hiding place of this type
constexpr float Easing = 0.1f;
}  // namespace

void VisibilityController::AwakeCallback() {
  _healthController = Get<HealthController>();
  _playerController = Get<PlayerController>();
}

void VisibilityController::FixedUpdateLoop() {
  bool changes = false;
  for (const VisibilityRadius& entry : _visibilityRadius) {
    float target = HasType(entry.Type) ? GetRawVisibilityRadius(entry.Type) : RadiusOutside;
    float& current = _visibilityCurrentRadius[static_cast<size_t>(entry.Type)];
    const float last = std::exchange(current, current + (target - current) * Easing);
    changes |= current != last;
  }
  if (!changes) SetEnabled(false);  // until it enters or leaves a hiding place
}

// Who sees whom

VisibilitySubject VisibilityController::Subject(Vec3 position) const {
  VisibilitySubject subject;
  subject.Position = position;
  subject.Places = &_places;
  subject.LastAction = _lastActionTick;
  subject.ForceVisibility = _forceVisibility;
  if (_healthController) subject.Health = _healthController->CurrentHealth();
  for (VisibilityType type : _visibilityIgnoreTypes)
    subject.IgnoredTypes |= 1u << static_cast<uint32_t>(type);
  subject.Radius = _visibilityCurrentRadius;
  float& grass = subject.Radius[static_cast<size_t>(VisibilityType::Grass)];
  grass = GetGrassRadiusWithAddition(grass);
  subject.Special = SpecialVisibility();
  subject.IsPlayer = _playerController != nullptr;
  subject.IsAGiraffe = subject.Special && IsAGiraffe();
  subject.AdditionalRange = _additionalRangeVisibility;
  return subject;
}

VisibilityStatus VisibilityController::IsVisibleBy(const VisibilityController* observer) const {
  return IsVisibleBy(observer, GetObject().Position());
}

VisibilityStatus VisibilityController::IsVisibleBy(const VisibilityController* observer,
                                                   Vec3 position) const {
  _seenBy = SpecialVisibilitySource::None;
  if (!observer) return VisibilityStatus::Visible;
  auto relation = VisibilityRelation::Stranger;
  if (observer == this) {
    relation = VisibilityRelation::Itself;
  } else if (IsTeammate(*observer)) {
    relation = VisibilityRelation::Teammate;
  }
  VisibilityAnswer answer =
      IsVisible(Subject(position), observer->Subject(observer->GetObject().Position()), relation, Tick());
  _seenBy = answer.SeenBy;
  return answer.Status;
}

bool VisibilityController::IsTeammate(const VisibilityController& other) const {
  if (!_playerController || !other._playerController || !Core().Match.RefereeHolder) return false;
  return Core().Match.RefereeHolder->IsSameTeam(*_playerController, *other._playerController);
}

bool VisibilityController::IsAGiraffe() const {
  return _playerController && _playerController->PlayerProfile().CharacterKey == "giraffe";
}

bool VisibilityController::IsBeingSeenByAnyShark() {
  LookForSpecialSights();
  return _isBeingSeenBySharkCache;
}

bool VisibilityController::IsBeingSeenByAnyGiraffe() {
  LookForSpecialSights();
  return _isBeingSeenByGiraffeCache;
}

void VisibilityController::LookForSpecialSights() {
  constexpr Ticks Pause(60);
  if (Tick() < _nextSpecialLook) return;
  // Spread the objects over several ticks.
  _nextSpecialLook = Tick() + Pause + Ticks(GetWorld().Effects.Range(0, 5));

  auto* proximity = Get<NetworkProximityController>();
  if (!proximity) return;
  Vec3 here = GetObject().Position();
  std::vector<Collider*> near =
      CollisionSpace::Of(GetWorld())
          .Overlap(here, static_cast<float>(proximity->visRange), MaskOf(Layer::Player));
  std::ranges::sort(near, {}, [&](const Collider* collider) {
    return (collider->GetObject().Position() - here).SqrLength();
  });
  for (const Collider* collider : near) {
    const auto* observer = collider->GetObject().Get<VisibilityController>();
    if (!observer || observer == this || IsTeammate(*observer)) continue;
    IsVisibleBy(observer);
    if (IsBeingSeenByShark()) _isBeingSeenBySharkCache = true;
    if (IsBeingSeenByGiraffe()) _isBeingSeenByGiraffeCache = true;
    if (_seenBy != SpecialVisibilitySource::None) return;
  }
  _isBeingSeenBySharkCache = _isBeingSeenByGiraffeCache = false;
}

// Hiding places

void VisibilityController::InjectConfiguration(const VisibilityConfig& config) {
  _places.Inject(config, std::ranges::find(_ignoreTypes, config.Type) != _ignoreTypes.end());
  _nextSpecialLook = {};  // a player who has just hidden must learn at once that it is seen
  SetEnabled(true);
}

void VisibilityController::RemoveConfiguration(int32_t id) {
  _places.Remove(id);
  SetEnabled(true);
}

void VisibilityController::ClearAllConfigs() {
  _places.Clear();
  SetEnabled(true);
}

bool VisibilityController::HasSameConfigurationType(const VisibilityController& other,
                                                    VisibilityType type) const {
  return std::ranges::any_of(_places.Configs(), [&](const VisibilityConfig& config) {
    return config.Type == type && other.HasConfig(config.Id);
  });
}

float VisibilityController::GetRawVisibilityRadius(VisibilityType type) const {
  auto entry = std::ranges::find(_visibilityRadius, type, &VisibilityRadius::Type);
  float radius = entry == _visibilityRadius.end() ? 0 : entry->Radius;
  return type == VisibilityType::Grass ? GetGrassRadiusWithAddition(radius) : radius;
}

// For grass, the item's extra radius counts twice when the player has been inside for a while, because the
// eased radius contains it already.
float VisibilityController::GetCurrentVisibilityRadius(VisibilityType type) const {
  float radius = _visibilityCurrentRadius[static_cast<size_t>(type)];
  return type == VisibilityType::Grass ? GetGrassRadiusWithAddition(radius) : radius;
}

float VisibilityController::GetGrassRadiusWithAddition(float radius) const {
  return radius * (1 + static_cast<float>(_additionalGrassVisibilityPercentage) / 255);
}

// Being revealed

void VisibilityController::RefreshAction() {
  if (IsServer()) _lastActionTick = Tick();
}

void VisibilityController::ForceVisibility(bool force) {
  if (OnServer()) _forceVisibility = force;
}

void VisibilityController::IncrementGrassVisibilityPercentage(float fraction) {
  if (!OnServer()) return;
  int32_t sum = _additionalGrassVisibilityPercentage + RoundHalfEven(fraction * 255);
  _additionalGrassVisibilityPercentage = ClampTo<uint8_t>(sum);
  SetEnabled(true);
}

void VisibilityController::OnHealed(ChangeHealthOrigin origin) {
  if (origin != ChangeHealthOrigin::HealAutoPassive) RefreshAction();
}

}  // namespace Skelder
