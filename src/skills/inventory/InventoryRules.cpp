#include "skills/inventory/InventoryRules.h"

#include <algorithm>

namespace Skelder::InventoryRules {

bool CanCollect(std::span<const Place> places, SkillCategory category, SkillRarity rarity,
                Exchanges& exchanges) {
  if (std::ranges::any_of(places, [](const Place& place) { return !place.Held; })) return true;
  bool canCollect = false;
  for (const Place& place : places) {
    bool isBetter = *place.Held < rarity || rarity == SkillRarity::None;
    if (category != SkillCategory::Consumable && isBetter) {
      canCollect = true;
    } else if (exchanges.Asked & MaskOf(place.Slot)) {
      canCollect = true;
      exchanges.Possible &= ~MaskOf(place.Slot);
    } else {
      exchanges.Possible |= MaskOf(place.Slot);
    }
  }
  return canCollect;
}

InventorySlotType SlotFor(std::span<const Place> places, SkillCategory category, SlotMask possible) {
  for (const Place& place : places)
    if (!place.Held) return place.Slot;
  for (const Place& place : places)
    if (category != SkillCategory::Consumable || possible & MaskOf(place.Slot)) return place.Slot;
  return InventorySlotType::None;
}

Ticks TicksToCollect(SkillRarity rarity, uint8_t reduction, Ticks usual) {
  const int32_t whole = rarity == SkillRarity::Unique ? 2 * usual.Count : usual.Count;
  return Ticks(whole - RoundHalfEven(static_cast<float>(reduction) / 255 * static_cast<float>(whole)));
}

bool CanUse(const Readiness& skill, Tick now) {
  return !skill.IsLocked && !skill.IsInUse && !skill.IsLunging && skill.AvailableAt + skill.Buffered < now;
}

bool CanAim(const Readiness& skill, Tick now) {
  constexpr Ticks aimsBeforeReady(30);
  Tick readyAt = skill.AvailableAt + skill.Buffered;
  return !skill.IsLocked && (skill.IsLunging ? readyAt : readyAt - aimsBeforeReady) < now;
}

}  // namespace Skelder::InventoryRules
