#include "characters/Visibility.h"

#include <algorithm>

namespace Skelder {

namespace {
constexpr Ticks SeenAfterAction(60);
constexpr float GiraffeRange = 30;
constexpr float SharkRange = 20;

float Square(float value) {
  return value * value;
}

// The shark's sight was meant for observers that aren't players. It never works for players.
bool CanUseSharkSight(const VisibilitySubject& observer) {
  return !observer.IsPlayer;
}

SpecialVisibilitySource SpecialSight(const VisibilitySubject& target, const VisibilitySubject& observer,
                                     float sqrDistance) {
  constexpr auto None = SpecialVisibilitySource::None;
  if (!observer.Special || observer.Special->Source == None) return None;
  const auto& configs = target.Places->Configs();
  const auto& seeable = observer.Special->TypesThatCanSee;
  bool worksThrough = std::ranges::any_of(configs, [&](const VisibilityConfig& config) {
    return std::ranges::find(seeable, config.Type) != seeable.end();
  });
  if (!configs.empty() && !worksThrough) return None;

  if (observer.Special->Source == SpecialVisibilitySource::Giraffe) {
    bool onlyGrass = !configs.empty() && std::ranges::all_of(configs, [](const VisibilityConfig& config) {
      return config.Type == VisibilityType::Grass;
    });
    bool near = sqrDistance <= Square(observer.AdditionalRange + GiraffeRange);
    return observer.IsAGiraffe && onlyGrass && near ? SpecialVisibilitySource::Giraffe : None;
  }
  bool wounded = target.Health && static_cast<float>(*target.Health) <= observer.Special->EnemyHealth;
  bool near = sqrDistance <= Square(SharkRange);
  return CanUseSharkSight(observer) && wounded && near ? SpecialVisibilitySource::Shark : None;
}
}  // namespace

VisibilityAnswer IsVisible(const VisibilitySubject& target, const VisibilitySubject& observer,
                           VisibilityRelation relation, Tick now) {
  using enum VisibilityStatus;
  if (relation == VisibilityRelation::Teammate) {
    bool hidden = target.Places->HasType(VisibilityType::Grass) ||
                  target.Places->HasType(VisibilityType::InvisibilitySpecial);
    return {hidden && !target.ForceVisibility ? PartiallyVisible : Visible};
  }
  float sqrDistance = (target.Position - observer.Position).SqrLength();
  if (relation == VisibilityRelation::Stranger) {
    SpecialVisibilitySource source = SpecialSight(target, observer, sqrDistance);
    if (source != SpecialVisibilitySource::None) return {Visible, source};
  }
  if (target.ForceVisibility) return {Visible};

  bool partially = false;
  for (const VisibilityConfig& config : target.Places->Configs()) {
    auto type = static_cast<size_t>(config.Type);
    if (target.IgnoredTypes >> type & 1) continue;
    if (config.Type == VisibilityType::InvisibilitySpecial && sqrDistance < Square(target.Radius[type])) {
      partially = true;
      continue;
    }
    if (config.SetVisibleAfterAction && now - target.LastAction < SeenAfterAction) continue;
    bool together = observer.Places->HasConfig(config.Id);
    if (config.CanSeeInside && together) continue;
    if (config.IsVisibleByRadius && relation != VisibilityRelation::Itself && together &&
        sqrDistance < Square(observer.Radius[type]))
      continue;
    return {Invisibile};
  }
  return {partially ? PartiallyVisible : Visible};
}

void HidingPlaces::Inject(const VisibilityConfig& config, bool refused) {
  size_t at = Find(config.Id);
  if (at == _configs.size()) {
    if (refused) return;
    _configs.push_back(config);
    _configCounter.push_back(0);
  }
  _configCounter[at]++;
  _typeCounter[static_cast<size_t>(_configs[at].Type)]++;
}

void HidingPlaces::Remove(int32_t id) {
  size_t at = Find(id);
  if (at == _configs.size()) return;
  _typeCounter[static_cast<size_t>(_configs[at].Type)]--;
  if (--_configCounter[at] > 0) return;
  _configs.erase(_configs.begin() + static_cast<std::ptrdiff_t>(at));
  _configCounter.erase(_configCounter.begin() + static_cast<std::ptrdiff_t>(at));
}

void HidingPlaces::Clear() {
  _configs.clear();
  _configCounter.clear();
  _typeCounter.fill(0);
}

bool HidingPlaces::HasAnyType() const {
  return std::ranges::any_of(_typeCounter, [](int32_t count) { return count != 0; });
}

int32_t HidingPlaces::QuantityOfConfigurations(VisibilityType type) const {
  return static_cast<int32_t>(
      std::ranges::count_if(_configs, [&](const VisibilityConfig& config) { return config.Type == type; }));
}

size_t HidingPlaces::Find(int32_t id) const {
  size_t at = 0;
  while (at < _configs.size() && _configs[at].Id != id) at++;
  return at;
}

}  // namespace Skelder
