#pragma once

#include <optional>
#include <vector>

#include "core/GameBehaviour.h"
#include "skills/drops/SkillsInitialDropsConfig.h"

namespace Skelder {

// On a place where the match's one special find may lie: draws what it is. Each draw is by tickets, at least
// one for each entry.
class SkillGameDrop final : public GameBehaviour {
public:
  // None when no skill of the drawn category has the drawn rarity.
  std::optional<SkillProfile> GetRandomSkill(const std::vector<SkillDropTickets>& defaultSkills,
                                             const std::vector<Asset<SkillObject>>& skills,
                                             const std::vector<SkillCategory>& excludeCategories = {},
                                             const std::vector<SkillRarity>& excludeRarities = {}) const;

private:
  std::vector<SkillDropTickets> _includeDrop;  // the only categories here, if there are any
  std::vector<SkillDropTickets> _excludeDrop;
  RarityIntDictionary _raritiesDistribution{{SkillRarity::Uncommon, 50},
                                            {SkillRarity::Rare, 30},
                                            {SkillRarity::Epic, 15},
                                            {SkillRarity::Legendary, 5}};

public:
  static constexpr auto Fields = FieldList(
      Field("IncludeDrop", &SkillGameDrop::_includeDrop), Field("ExcludeDrop", &SkillGameDrop::_excludeDrop),
      Field("RaritiesDistribution", &SkillGameDrop::_raritiesDistribution));
};

}  // namespace Skelder
