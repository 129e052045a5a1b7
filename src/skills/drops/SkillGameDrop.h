#pragma once

#include <optional>
#include <vector>

#include "core/GameBehaviour.h"
#include "skills/drops/SkillsInitialDropsConfig.h"

namespace Skelder {

// A place where the match's unique item can lie. Chooses the item at random. Each entry has at least one
// ticket.
class SkillGameDrop final : public GameBehaviour {
public:
  // Returns nothing if no skill of the chosen category has the chosen rarity.
  std::optional<SkillProfile> GetRandomSkill(const std::vector<SkillDropTickets>& defaultSkills,
                                             const std::vector<Asset<SkillObject>>& skills,
                                             const std::vector<SkillCategory>& excludeCategories = {},
                                             const std::vector<SkillRarity>& excludeRarities = {}) const;

private:
  std::vector<SkillDropTickets> _includeDrop;  // if not empty, only these categories are possible here
  std::vector<SkillDropTickets> _excludeDrop;
  RarityIntDictionary _raritiesDistribution = UsualRarities;

public:
  static constexpr auto Fields = FieldList(
      Field("IncludeDrop", &SkillGameDrop::_includeDrop), Field("ExcludeDrop", &SkillGameDrop::_excludeDrop),
      Field("RaritiesDistribution", &SkillGameDrop::_raritiesDistribution));
};

}  // namespace Skelder
