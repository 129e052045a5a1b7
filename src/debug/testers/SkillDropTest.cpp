/*
 * Draws NumIterations skills as soon as the component awakes, and logs how they are spread. Each
 * draw goes to two tallies, one by category and one by rarity, and a draw without a skill goes to
 * None in both. Once all draws are done, Tell logs each tally line by line.
 */
#include "debug/testers/SkillDropTest.h"

#include <sstream>

#include "skills/drops/SkillGameDrop.h"

namespace Skelder {

namespace {

template <class Kind>
using Counts = std::vector<std::pair<Kind, int32_t>>;

// Kinds that are missing here are not counted.
template <class Kind>
void Count(Counts<Kind>& counts, Kind drawn) {
  // The comparison adds 1 for the matching kind and 0 for the others.
  for (auto& [kind, count] : counts) count += kind == drawn;
}

template <class Kind>
void Tell(const char* what, const Counts<Kind>& counts, int32_t weapons) {
  for (const auto& [kind, count] : counts) {
    std::ostringstream line;
    line << what << " " << NameOf(kind) << " - " << count;
    // Shares refer to the draws that gave a skill, so None gets no share. If 800 of 1000 draws
    // gave one and 200 of them were a Bow, the Bow has 25%. Without any skill, the share is 0
    // instead of a division by zero.
    if (kind != Kind::None)
      line << " - " << (weapons ? static_cast<float>(count) / static_cast<float>(weapons) * 100 : 0) << "%";
    LogInfo(line.str());
  }
}

}  // namespace

void SkillDropTest::Awake() {
  using enum SkillCategory;
  using Rarity = SkillRarity;
  Counts<SkillCategory> categories{{None, 0}, {Bow, 0},   {Spear, 0},     {Gun, 0},
                                   {Bomb, 0}, {Melee, 0}, {Boomerang, 0}, {MachineGun, 0}};
  Counts<SkillRarity> rarities{
      {Rarity::None, 0}, {Rarity::Uncommon, 0}, {Rarity::Rare, 0}, {Rarity::Epic, 0}, {Rarity::Legendary, 0}};
  int32_t weapons = 0;
  const auto* drop = Get<SkillGameDrop>();
  if (!drop) throw ContentError("a SkillDropTest needs a SkillGameDrop beside it");
  for (int32_t i = 0; i < NumIterations; i++) {
    const auto skill =
        drop->GetRandomSkill(DefaultSkills->DefaultSkills, DefaultSkills->Skills->SkillObjects);
    Count(categories, skill ? skill->Category() : None);
    Count(rarities, skill ? skill->Rarity() : Rarity::None);
    weapons += skill.has_value();
  }
  Tell("category", categories, weapons);
  LogInfo("-----------------------------");
  Tell("rarity", rarities, weapons);
}

}  // namespace Skelder
