#pragma once

#include <vector>

#include "core/GameBehaviour.h"
#include "skills/SkillsConfigObject.h"

// Which weapons lie where when a match starts. Level designers lay out regions with places below them.
namespace Skelder {

struct WeaponDrop {
  SkillCategory Category = SkillCategory::None;
  SkillRarity Rarity = SkillRarity::None;
  Vec3 Position;
};

// Draws the kinds in proportion to their weights, the rarities freely. What is forced appears for certain.
struct WeaponDropRules {
  int32_t AmountOfDrops = 0;
  RarityIntDictionary Rarities;  // weights
  SkillCategoryIntDictionary Weapons;
  RarityIntDictionary ForcedRarities;  // quantities
  SkillCategoryIntDictionary ForcedWeapons;
};
// Each drop at a place of its own: there are no more drops than places.
std::vector<WeaponDrop> RollWeaponDrops(Random& random, const WeaponDropRules& rules,
                                        std::vector<Vec3> places);

class InitialWeaponDropsRegion final : public GameBehaviour {
public:
  // The region's own weights replace those of the whole arena, or join them.
  std::vector<WeaponDrop> Roll(const RarityIntDictionary& rarities,
                               const SkillCategoryIntDictionary& weapons) const;

private:
  int32_t _amountOfDrops = 0;
  RarityIntDictionary _raritiesDistribution, _raritiesForceQuantity;
  SkillCategoryIntDictionary _weaponsDistribution, _weaponsForceQuantity;

public:
  static constexpr auto Fields =
      FieldList(Field("AmountOfDrops", &InitialWeaponDropsRegion::_amountOfDrops),
                Field("RaritiesDistribution", &InitialWeaponDropsRegion::_raritiesDistribution),
                Field("RaritiesForceQuantity", &InitialWeaponDropsRegion::_raritiesForceQuantity),
                Field("WeaponsDistribution", &InitialWeaponDropsRegion::_weaponsDistribution),
                Field("WeaponsForceQuantity", &InitialWeaponDropsRegion::_weaponsForceQuantity));
};

class InitialWeaponDropsController final : public GameBehaviour {
public:
  std::vector<WeaponDrop> Roll() const;

private:
  RarityIntDictionary _raritiesDistribution{{SkillRarity::Uncommon, 50},
                                            {SkillRarity::Rare, 30},
                                            {SkillRarity::Epic, 15},
                                            {SkillRarity::Legendary, 5}};
  SkillCategoryIntDictionary _weaponsDistribution{
      {SkillCategory::Bomb, 1}, {SkillCategory::Bow, 1}, {SkillCategory::Spear, 1}, {SkillCategory::Gun, 1}};

public:
  static constexpr auto Fields =
      FieldList(Field("RaritiesDistribution", &InitialWeaponDropsController::_raritiesDistribution),
                Field("WeaponsDistribution", &InitialWeaponDropsController::_weaponsDistribution));
};

}  // namespace Skelder
