#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/StoredDictionary.h"
#include "engine/Asset.h"
#include "engine/Math.h"
#include "engine/Names.h"
#include "skills/SkillObject.h"

namespace Skelder {

using RarityColorDictionary = StoredDictionary<SkillRarity, Color>;
using RarityEffectDictionary = StoredDictionary<SkillRarity, TemplateOf<>>;
using RarityIntDictionary = StoredDictionary<SkillRarity, int32_t>;
// How often weapons of each rarity lie on the ground, unless the arena says otherwise.
inline const RarityIntDictionary UsualRarities{{SkillRarity::Uncommon, 50},
                                               {SkillRarity::Rare, 30},
                                               {SkillRarity::Epic, 15},
                                               {SkillRarity::Legendary, 5}};
using RarityOpacitytDictionary = StoredDictionary<SkillRarity, int16_t>;
using EmptySkillDictionary = StoredDictionary<SkillCategory, PictureName>;
using CategoryDescriptionDictionary = StoredDictionary<SkillCategory, std::string>;
using SkillCategoryIntDictionary = StoredDictionary<SkillCategory, int32_t>;
using SkillAttributeMetadataDictionary = StoredDictionary<NetworkDataType, SkillAttributeMetadata>;

// All skills of the game, and how the screens show rarities, categories and attributes.
struct SkillsConfigObject {
  static constexpr std::string_view Folder = "config";

  std::vector<Asset<SkillObject>> SkillObjects;
  RarityColorDictionary RarityColors, RarityGlowColors, RarityUiColors;
  RarityEffectDictionary RarityEffectPrefabs;
  RarityOpacitytDictionary RarityOpacity;  // in percent
  EmptySkillDictionary EmptyWeaponSprites;
  CategoryDescriptionDictionary CategoryDescriptions;
  SkillAttributeMetadataDictionary SkillAttributes;

  static constexpr auto Fields =
      FieldList(Field("SkillObjects", &SkillsConfigObject::SkillObjects),
                Field("RarityColors", &SkillsConfigObject::RarityColors),
                Field("RarityGlowColors", &SkillsConfigObject::RarityGlowColors),
                Field("RarityUiColors", &SkillsConfigObject::RarityUiColors),
                Field("RarityEffectPrefabs", &SkillsConfigObject::RarityEffectPrefabs),
                Field("RarityOpacity", &SkillsConfigObject::RarityOpacity),
                Field("EmptyWeaponSprites", &SkillsConfigObject::EmptyWeaponSprites),
                Field("CategoryDescriptions", &SkillsConfigObject::CategoryDescriptions),
                Field("SkillAttributes", &SkillsConfigObject::SkillAttributes));
};

}  // namespace Skelder
