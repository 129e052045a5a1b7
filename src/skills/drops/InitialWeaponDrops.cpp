/*
 * Rolls which weapons lie in which places, region by region. The controller gathers the active
 * regions below it and passes each the arena's weights. A region merges in its own weights,
 * collects the positions of the objects below it and calls RollWeaponDrops. There, one supply
 * yields weapons and another rarities, forced ones first, and each pair takes a place from the
 * list until a supply, the places or the requested amount runs out.
 */
#include "skills/drops/InitialWeaponDrops.h"

#include "core/CollectionExtensions.h"
#include "engine/World.h"

namespace Skelder {

using namespace CollectionExtensions;

namespace {

// Removes the element it returns, so nothing is taken twice. `from` must not be empty; callers
// check this first.
template <class T>
T TakeAny(Random& random, std::vector<T>& from) {
  auto taken = from.begin() + RandomIndex(random, from.size());
  T value = *taken;
  from.erase(taken);
  return value;
}

// First returns the forced elements, then random ones.
template <class T>
class Supply {
public:
  using Draw = std::vector<int32_t> (*)(Random&, size_t, const std::vector<int32_t>&, int32_t);

  // Forced quantities count towards the amount: with 5 drops and a bow forced twice, only 3 are
  // drawn by weight. A negative forced quantity counts as 0.
  Supply(Random& random, const StoredDictionary<T, int32_t>& forced,
         const StoredDictionary<T, int32_t>& weights, int32_t amount, Draw draw)
      : _random(random) {
    for (const auto& [element, count] : forced)
      _forced.insert(_forced.end(), static_cast<size_t>(std::max(count, 0)), element);
    std::vector<T> elements = weights.Keys();
    std::vector<int32_t> counts =
        draw(random, elements.size(), weights.Values(), amount - static_cast<int32_t>(_forced.size()));
    // Keeps only counts above zero. Take() relies on this, as it removes an entry when its count
    // falls to exactly 0.
    for (size_t i = 0; i < elements.size(); i++)
      if (counts[i] > 0) _drawn.push_back({elements[i], counts[i]});
  }
  std::optional<T> Take() {
    if (!_forced.empty()) return TakeAny(_random, _forced);
    if (_drawn.empty()) return std::nullopt;
    // Each element still left is equally likely, whether 1 or 3 of it remain. The weights have
    // already done their part in the counts.
    auto entry = _drawn.begin() + RandomIndex(_random, _drawn.size());
    T element = entry->first;
    if (--entry->second == 0) _drawn.erase(entry);
    return element;
  }

private:
  // Only a reference, so the generator must outlive the supply.
  Random& _random;
  std::vector<T> _forced;
  std::vector<std::pair<T, int32_t>> _drawn;
};

// Works on a copy of `base`. With bomb 1 and bow 1 as base and bow 5 as own weight, the result is
// bomb 1 and bow 5.
template <class Dictionary>
Dictionary With(Dictionary base, const Dictionary& own) {
  for (const auto& [key, weight] : own) base[key] = weight;
  return base;
}

// Objects at every depth count as places, including those that merely group others. The object
// passed in doesn't.
void CollectPlaces(const SceneObject& below, std::vector<Vec3>& places) {
  for (const SceneObject* child : below.Children()) {
    places.push_back(child->Position());
    CollectPlaces(*child, places);
  }
}

void CollectRegions(const SceneObject& below, std::vector<const InitialWeaponDropsRegion*>& regions) {
  for (SceneObject* child : below.Children()) {
    auto* region = child->Get<InitialWeaponDropsRegion>();
    if (region && region->IsActiveAndEnabled()) regions.push_back(region);
    // Runs even below a region that is switched off, so active regions nested in it are still
    // found.
    CollectRegions(*child, regions);
  }
}

}  // namespace

// Weapons and rarities are drawn separately and paired in the order in which they are taken, so a
// forced rarity isn't bound to a forced weapon. All draws advance the same generator; reordering
// them changes what a given state of it yields. `places` is a copy, since it is used up here.
std::vector<WeaponDrop> RollWeaponDrops(Random& random, const WeaponDropRules& rules,
                                        std::vector<Vec3> places) {
  Supply<SkillCategory> weapons(random, rules.ForcedWeapons, rules.Weapons, rules.AmountOfDrops,
                                RandomWithWeightThatGuaranteesQuantity);
  Supply<SkillRarity> rarities(random, rules.ForcedRarities, rules.Rarities, rules.AmountOfDrops,
                               RandomWithWeight);
  std::vector<WeaponDrop> drops;
  for (int32_t i = 0; i < rules.AmountOfDrops && !places.empty(); i++) {
    auto weapon = weapons.Take();
    auto rarity = rarities.Take();
    // Without both halves there is no drop, so fewer weapons than requested can appear.
    if (!weapon || !rarity) break;
    drops.push_back({*weapon, *rarity, TakeAny(random, places)});
  }
  return drops;
}

// Forced quantities come from the region alone; the arena contributes only weights.
std::vector<WeaponDrop> InitialWeaponDropsRegion::Roll(const RarityIntDictionary& rarities,
                                                       const SkillCategoryIntDictionary& weapons) const {
  std::vector<Vec3> places;
  CollectPlaces(GetObject(), places);
  return RollWeaponDrops(GetWorld().Simulation,
                         {.AmountOfDrops = _amountOfDrops,
                          .Rarities = With(rarities, _raritiesDistribution),
                          .Weapons = With(weapons, _weaponsDistribution),
                          .ForcedRarities = _raritiesForceQuantity,
                          .ForcedWeapons = _weaponsForceQuantity},
                         std::move(places));
}

std::vector<WeaponDrop> InitialWeaponDropsController::Roll() const {
  std::vector<const InitialWeaponDropsRegion*> regions;
  CollectRegions(GetObject(), regions);
  std::vector<WeaponDrop> drops;
  for (const InitialWeaponDropsRegion* region : regions)
    for (const WeaponDrop& drop : region->Roll(_raritiesDistribution, _weaponsDistribution))
      drops.push_back(drop);
  return drops;
}

}  // namespace Skelder
