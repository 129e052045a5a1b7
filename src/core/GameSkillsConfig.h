#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "skills/SkillsConfigObject.h"

namespace Skelder {

// Finds skills by category and kind, and how rarities, categories and attributes are shown. Functions that
// return a reference throw std::out_of_range if there is no such entry.
class GameSkillsConfig {
public:
  explicit GameSkillsConfig(Asset<SkillsConfigObject> skillConfigObject);

  // In the order of the configuration. A skill that is defined twice is listed twice.
  const std::vector<SkillSubCategory>& GetSubcategories(SkillCategory category) const;
  std::vector<SkillSubCategory> GetSubcategories(SkillCategory category, SkillRarity rarity) const;
  const SkillObject& GetSkillObject(SkillCategory category, SkillSubCategory subCategory) const;
  bool HasSkillObject(SkillCategory category, SkillSubCategory subCategory) const;
  // Returns the skill that represents its category: the one of the lowest kind, without those of guards.
  const SkillObject& GetFirstSubCategorySkillObject(SkillCategory category) const;

  Color GetRarityColor(SkillRarity rarity) const { return _skillConfigObject->RarityColors.At(rarity); }
  Color GetRarityGlowColor(SkillRarity rarity) const {
    return _skillConfigObject->RarityGlowColors.At(rarity);
  }
  Color GetRarityUiColor(SkillRarity rarity) const { return _skillConfigObject->RarityUiColors.At(rarity); }
  float GetRarityOpacity(SkillRarity rarity) const {
    return static_cast<float>(_skillConfigObject->RarityOpacity.At(rarity)) / 100;
  }
  // Returns "" if there is none.
  std::string GetRarityEffectPrefab(SkillRarity rarity) const;
  std::string GetEmptyWeaponSprite(SkillCategory category) const;
  // Returns an empty entry for an attribute that is never shown.
  SkillAttributeMetadata GetSkillAttributeMetadata(NetworkDataType type) const;

  const SkillsConfigObject& ConfigObject() const { return *_skillConfigObject; }

private:
  Asset<SkillsConfigObject> _skillConfigObject;
  std::map<std::pair<SkillCategory, SkillSubCategory>, const SkillObject*> _skillsIndexed;
  std::map<SkillCategory, std::vector<SkillSubCategory>> _subcategoriesByCategory;
};

}  // namespace Skelder
