/*
 * Gives a defeated player's killer or rivals something extra to pick up. One component drops a
 * fixed list of items, the other rolls a single weapon to suit the attacker's inventory. Both
 * react to health events, act only on the server and pass the finished profile to DropItem, which
 * finds the place.
 */
#include "skills/drops/DropOnDie.h"

#include "core/CollectionExtensions.h"
#include "core/GameConfig.h"
#include "engine/World.h"
#include "match/MatchRefereeHolder.h"
#include "skills/drops/DroppableController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

// Rejects bad content early, because Drop() dereferences each Skill without checking it.
void DropOnDieController::ValuesSet() {
  for (const DropSkill& drop : _skillsToDrop)
    if (!drop.Skill || !drop.Skill->HasRarity(drop.Rarity))
      throw ContentError("SkillsToDrop: expected items, each with a rarity in which it exists");
}

// In larger teams, only OnGround triggers the drop. Without a referee, dying drops nothing.
void DropOnDieController::OnDied(SceneObject*) {
  const MatchReferee* referee = Core().Match.RefereeHolder->MatchReferee();
  if (referee && referee->TeamManager.TeamSize() == 1) Drop();
}

void DropOnDieController::Drop() {
  // The server check comes first, so a client never sets _dropped. On the server, the first call
  // sets it and later ones return here.
  if (!Core().IsServer() || std::exchange(_dropped, true)) return;
  for (const DropSkill& drop : _skillsToDrop)
    if (auto skill = drop.Skill->GetSkillProfile(drop.Rarity)) DropItem(GetObject(), *skill);
}

void DropOnDieRandomRarityController::OnDied(SceneObject* attacker) {
  if (!Core().IsServer() || !attacker) return;
  if (auto skill = SelectDrop(*attacker)) DropItem(GetObject(), *skill);
}

// Every pair of slot and rarity is one candidate with the rarity's weight. Two slots and weights 3
// and 1 give the weights 3, 1, 3, 1, so the first rarity has 6 of 8 parts. The kind is chosen only
// afterwards, so a rarity with many kinds is no likelier.
std::optional<SkillProfile> DropOnDieRandomRarityController::SelectDrop(SceneObject& attacker) const {
  const auto* inventory = attacker.Get<GameInventoryController>();
  if (!inventory) return std::nullopt;
  const GameSkillsConfig& skills = Core().Match.GameConfig->SkillsConfig;
  struct Candidate {
    SkillCategory Category;
    SkillRarity Rarity;
    std::vector<SkillSubCategory> Kinds;
  };
  std::vector<Candidate> candidates;
  std::vector<int32_t> weights;
  for (InventorySlotType slot : _slots) {
    SkillCategory category = inventory->GetSupportedCategory(slot);
    for (const auto& [rarity, weight] : _weights) {
      std::vector<SkillSubCategory> kinds = skills.GetSubcategories(category, rarity);
      std::erase(kinds, SkillSubCategory::Guard);
      // A pair with nothing to drop must not take up weight. Both lists grow together below, since
      // the index drawn from the weights selects the candidate.
      if (kinds.empty()) continue;
      candidates.push_back({category, rarity, std::move(kinds)});
      weights.push_back(weight);
    }
  }
  if (candidates.empty()) return std::nullopt;
  Random& random = GetWorld().Simulation;
  const Candidate& drop = candidates[static_cast<size_t>(
      CollectionExtensions::RandomWithWeightIndex(random, candidates.size(), weights))];
  SkillSubCategory kind = CollectionExtensions::RandomOf(random, drop.Kinds);
  return skills.GetSkillObject(drop.Category, kind).GetSkillProfile(drop.Rarity);
}

}  // namespace Skelder
