#include "core/GameSkillsConfig.h"

#include <algorithm>
#include <stdexcept>

namespace Skelder {

namespace {
template <class K, class V>
V FindOrEmpty(const StoredDictionary<K, V>& dictionary, K key) {
  const V* found = dictionary.Find(key);
  return found ? *found : V{};
}
}  // namespace

GameSkillsConfig::GameSkillsConfig(Asset<SkillsConfigObject> skillConfigObject)
    : _skillConfigObject(std::move(skillConfigObject)) {
  for (const auto& skill : _skillConfigObject->SkillObjects) {
    _skillsIndexed.emplace(std::pair(skill->Category, skill->SubCategory),
                           skill.Get());  // if there are two, keep the first
    _subcategoriesByCategory[skill->Category].push_back(skill->SubCategory);
  }
}

const std::vector<SkillSubCategory>& GameSkillsConfig::GetSubcategories(SkillCategory category) const {
  auto found = _subcategoriesByCategory.find(category);
  if (found == _subcategoriesByCategory.end())
    throw std::out_of_range("there is no skill of the category " + std::string(NameOf(category)));
  return found->second;
}

std::vector<SkillSubCategory> GameSkillsConfig::GetSubcategories(SkillCategory category,
                                                                 SkillRarity rarity) const {
  auto offered = GetSubcategories(category);
  std::erase_if(offered,
                [&](SkillSubCategory kind) { return !GetSkillObject(category, kind).HasRarity(rarity); });
  return offered;
}

const SkillObject& GameSkillsConfig::GetSkillObject(SkillCategory category,
                                                    SkillSubCategory subCategory) const {
  auto found = _skillsIndexed.find({category, subCategory});
  if (found == _skillsIndexed.end())
    throw std::out_of_range("there is no skill " + std::string(NameOf(category)) + " " +
                            std::string(NameOf(subCategory)));
  return *found->second;
}

bool GameSkillsConfig::HasSkillObject(SkillCategory category, SkillSubCategory subCategory) const {
  return _skillsIndexed.contains({category, subCategory});
}

const SkillObject& GameSkillsConfig::GetFirstSubCategorySkillObject(SkillCategory category) const {
  auto kinds = GetSubcategories(category);
  std::erase(kinds, SkillSubCategory::Guard);
  if (kinds.empty())
    throw std::out_of_range("the category " + std::string(NameOf(category)) + " has only the guards' skill");
  return GetSkillObject(category, *std::ranges::min_element(kinds));
}

std::string GameSkillsConfig::GetRarityEffectPrefab(SkillRarity rarity) const {
  return FindOrEmpty(_skillConfigObject->RarityEffectPrefabs, rarity);
}

std::string GameSkillsConfig::GetEmptyWeaponSprite(SkillCategory category) const {
  return FindOrEmpty(_skillConfigObject->EmptyWeaponSprites, category);
}

SkillAttributeMetadata GameSkillsConfig::GetSkillAttributeMetadata(NetworkDataType type) const {
  return FindOrEmpty(_skillConfigObject->SkillAttributes, type);
}

}  // namespace Skelder
