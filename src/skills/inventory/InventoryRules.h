#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "engine/Tick.h"
#include "skills/SkillTypes.h"
#include "skills/inventory/InventorySlotType.h"

// The rules of the inventory: into which slot a skill goes, whether the player must agree, how long it takes
// to pick up an item, and when a skill is ready.
namespace Skelder::InventoryRules {

// A set of slots.
using SlotMask = int32_t;
constexpr SlotMask MaskOf(InventorySlotType slot) {
  return 1 << static_cast<int>(slot);
}

// One of the slots that accept the skill in question.
struct Place {
  InventorySlotType Slot;
  std::optional<SkillRarity> Held;  // empty if the slot is free
};

// If an item isn't better than the one it would replace, or if it is a consumable, it is only exchanged when
// the player agrees.
struct Exchanges {
  SlotMask Possible = 0;  // the slots that the server offers for the item under the player
  SlotMask Asked = 0;     // the slots that the player has agreed to
  bool operator==(const Exchanges&) const = default;
};

// Returns whether the item can be picked up now, and updates the offer. For consumables, the player chooses
// the slot that it keeps.
bool CanCollect(std::span<const Place> places, SkillCategory category, SkillRarity rarity,
                Exchanges& exchanges);

// Returns the slot for a skill. What is in it will be replaced. Returns None if there is no slot.
InventorySlotType SlotFor(std::span<const Place> places, SkillCategory category, SlotMask possible);

// Returns how long a player must stand on an item: `usual`, or twice as long for a unique one. `reduction`
// shortens the time by so many 255ths.
Ticks TicksToCollect(SkillRarity rarity, uint8_t reduction, Ticks usual);

// What can keep a skill from being used.
struct Readiness {
  Tick AvailableAt;  // when its cooldown ends
  Ticks Buffered;    // how long a shot that waits blocks the weapon
  bool IsLocked = false;
  bool IsLunging = false;
  bool IsInUse = false;  // the special is running
};
bool CanUse(const Readiness& skill, Tick now);
// True half a second before the skill can be used, unless a lunge is running.
bool CanAim(const Readiness& skill, Tick now);

}  // namespace Skelder::InventoryRules
