#include "skills/drops/SkillGameDrop.h"

#include <algorithm>

#include "core/CollectionExtensions.h"
#include "engine/World.h"

namespace Skelder {

namespace {
// Returns T{} if there is nothing to choose from.
template <class T>
struct TicketDraw {
  std::vector<T> Elements;
  std::vector<int32_t> Tickets;

  void Add(T element, int32_t tickets) {
    Elements.push_back(element);
    Tickets.push_back(std::max(tickets, 1));
  }
  T Draw(Random& random) const { return CollectionExtensions::RandomWithWeight(random, Elements, Tickets); }
};
}  // namespace

std::optional<SkillProfile> SkillGameDrop::GetRandomSkill(
    const std::vector<SkillDropTickets>& defaultSkills, const std::vector<Asset<SkillObject>>& skills,
    const std::vector<SkillCategory>& excludeCategories,
    const std::vector<SkillRarity>& excludeRarities) const {
  Random& random = GetWorld().Simulation;
  TicketDraw<SkillCategory> categories;
  for (const SkillDropTickets& drop : _includeDrop.empty() ? defaultSkills : _includeDrop) {
    bool isExcluded = std::ranges::count(excludeCategories, drop.category) > 0 ||
                      (_includeDrop.empty() &&
                       std::ranges::count(_excludeDrop, drop.category, &SkillDropTickets::category) > 0);
    if (!isExcluded) categories.Add(drop.category, drop.percentCategory);
  }
  TicketDraw<SkillRarity> rarities;
  for (const auto& [rarity, tickets] : _raritiesDistribution)
    if (std::ranges::count(excludeRarities, rarity) == 0) rarities.Add(rarity, tickets);

  SkillCategory category = categories.Draw(random);
  SkillRarity rarity = rarities.Draw(random);
  std::vector<const SkillObject*> candidates;
  for (const auto& skill : skills)
    if (skill->Category == category && skill->SubCategory != SkillSubCategory::Guard &&
        skill->HasRarity(rarity))
      candidates.push_back(&*skill);
  const SkillObject* drawn = CollectionExtensions::RandomOf(random, candidates);
  return drawn ? drawn->GetSkillProfile(rarity) : std::nullopt;
}

}  // namespace Skelder
