#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "engine/Tick.h"
#include "skills/SkillTypes.h"
#include "skills/inventory/InventorySlotType.h"

// Which slot a skill takes, whether its owner must ask for it, how long taking it up lasts, and when a skill
// is ready.
namespace Skelder::InventoryRules {

// A set of slots
using SlotMask = int32_t;
constexpr SlotMask MaskOf(InventorySlotType slot) {
  return 1 << static_cast<int>(slot);
}

// One of the slots that take the skill in question.
struct Place {
  InventorySlotType Slot;
  std::optional<SkillRarity> Held;  // none while it is free
};

// An equal or worse weapon, and any consumable, replaces what is held only when the owner asks for it.
struct Exchanges {
  SlotMask Possible = 0;  // what the server offers for the item that the owner stands on
  SlotMask Asked = 0;     // what the owner has answered
  bool operator==(const Exchanges&) const = default;
};

// Whether an item may be taken up. Updates the offer. For consumables the owner names the slot that stays.
bool CanCollect(std::span<const Place> places, SkillCategory category, SkillRarity rarity,
                Exchanges& exchanges);

// The slot that a skill takes; what lay there is given up. None when there is none for it.
InventorySlotType SlotFor(std::span<const Place> places, SkillCategory category, SlotMask possible);

// How long a player must stand on an item. The reduction is a fraction of 255.
Ticks TicksToCollect(SkillRarity rarity, uint8_t reduction);

// What holds a skill back
struct Readiness {
  Tick AvailableAt;  // when its cooldown ends
  Ticks Buffered;    // a queued shot keeps its weapon for itself for so long
  bool IsLocked = false;
  bool IsLunging = false;
  bool IsInUse = false;  // a special that lasts
};
bool CanUse(const Readiness& skill, Tick now);
// Half a second earlier than it can be used, unless a movement attack runs.
bool CanAim(const Readiness& skill, Tick now);

}  // namespace Skelder::InventoryRules
