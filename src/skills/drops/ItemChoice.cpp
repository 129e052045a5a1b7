/*
 * Picks the item on the ground that a player should fetch next. It gathers droppable items within
 * the wished radius, discards those the inventory can't profit from, and ranks the rest by healing
 * priority, rarity and distance. The caller's `mayFetch` and the item's visibility can still rule
 * one out. IsImprovement can also be used alone to judge a single item.
 */
#include "skills/drops/ItemChoice.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "characters/VisibilityController.h"
#include "core/Layers.h"
#include "engine/physics/CollisionSpace.h"
#include "skills/drops/DroppableController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

namespace {

// Consumables are wanted whatever the wish lists, while a Guard is refused even if its category is
// listed.
bool CanUse(const GameInventoryController& inventory, const SkillProfile& item, const ItemWish& wish) {
  const SkillCategory category = item.Category();
  const bool isWanted =
      category == SkillCategory::Consumable || std::ranges::count(wish.Categories, category) > 0;
  return isWanted && item.SubCategory() != SkillSubCategory::Guard && IsImprovement(inventory, item);
}

}  // namespace

// A free slot makes any item worthwhile. Otherwise only a weapon of strictly higher rarity than
// the held one counts, so equal weapons aren't swapped back and forth.
bool IsImprovement(const GameInventoryController& inventory, const SkillProfile& item) {
  const SkillCategory category = item.Category();
  if (inventory.HasFreeSlotOfCategory(category)) return true;
  const bool isWeapon = category != SkillCategory::Consumable && category != SkillCategory::Potion;
  const SkillProfile* held = inventory.GetSkillInSlot(inventory.GetAnySkillSlot(category));
  return isWeapon && held && held->Rarity() < item.Rarity();
}

// The player must have an inventory, as it is dereferenced at once. At most 20 colliders are
// considered. Returns null if nothing fits.
DroppableController* ChooseItem(const SceneObject& player, const ItemWish& wish,
                                const std::function<bool(const DroppableController&, Vec3 way)>& mayFetch) {
  const auto& inventory = *player.Get<GameInventoryController>();
  std::array<Collider*, 20> near;
  const size_t count = CollisionSpace::Of(player.GetWorld())
                           .Overlap(player.Position(), wish.Radius, MaskOf(Layer::Droppable), near);
  DroppableController* best = nullptr;
  std::tuple<bool, int, float> bestRank;
  for (const Collider* collider : std::span(near).first(count)) {
    auto* item = collider->GetObject().Get<DroppableController>();
    if (!item || !item->SkillProfile() || !CanUse(inventory, *item->SkillProfile(), wish)) continue;
    const Vec3 way = item->GetObject().Position() - player.Position();
    const bool heals = wish.DoesHealHasPriority && item->SkillProfile()->Category() == SkillCategory::Potion;
    // Tuples compare from left to right. Prioritised potions beat everything else, and their
    // rarity is set to 0 so that only distance decides among them. The distance is negated to make
    // nearer rank higher: at 3 and 4 units, -9 beats -16.
    const std::tuple rank(heals, heals ? 0 : static_cast<int>(item->SkillProfile()->Rarity()),
                          -way.SqrLength());
    // `best` is tested because the initial rank, with distance 0, would beat an ordinary first
    // item. `mayFetch` comes last and is asked only about items that would win; a yes doesn't mean
    // the item is chosen, since it may still prove invisible.
    if ((best && rank <= bestRank) || way.Length() < wish.IgnoreRadius || !mayFetch(*item, way)) continue;
    const auto* visibility = item->Get<VisibilityController>();
    // An item without a VisibilityController counts as visible.
    if (visibility &&
        visibility->IsVisibleBy(player.Get<VisibilityController>()) == VisibilityStatus::Invisibile)
      continue;
    best = item;
    bestRank = rank;
  }
  return best;
}

}  // namespace Skelder
