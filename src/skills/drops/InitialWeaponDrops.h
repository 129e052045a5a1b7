#pragma once

#include <vector>

#include "core/GameBehaviour.h"
#include "skills/SkillsConfigObject.h"

// Decides which weapons lie where when a match starts. Level designers define regions, each with several
// places.
namespace Skelder {

struct WeaponDrop {
  SkillCategory Category = SkillCategory::None;
  SkillRarity Rarity = SkillRarity::None;
  Vec3 Position;
};

// Weapons are chosen at random by weight, and so are their rarities. Those that are forced always appear.
struct WeaponDropRules {
  int32_t AmountOfDrops = 0;
  RarityIntDictionary Rarities;  // weights
  SkillCategoryIntDictionary Weapons;
  RarityIntDictionary ForcedRarities;  // quantities
  SkillCategoryIntDictionary ForcedWeapons;
};
// Each weapon gets its own place, so there are never more weapons than places.
std::vector<WeaponDrop> RollWeaponDrops(Random& random, const WeaponDropRules& rules,
                                        std::vector<Vec3> places);

class InitialWeaponDropsRegion final : public GameBehaviour {
public:
  // The region's own weights replace those of the whole arena, or are added to them.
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
  RarityIntDictionary _raritiesDistribution = UsualRarities;
  SkillCategoryIntDictionary _weaponsDistribution{
      {SkillCategory::Bomb, 1}, {SkillCategory::Bow, 1}, {SkillCategory::Spear, 1}, {SkillCategory::Gun, 1}};

public:
  static constexpr auto Fields =
      FieldList(Field("RaritiesDistribution", &InitialWeaponDropsController::_raritiesDistribution),
                Field("WeaponsDistribution", &InitialWeaponDropsController::_weaponsDistribution));
};

}  // namespace Skelder
