#pragma once

#include <cstdint>

#include "engine/Tick.h"
#include "skills/SkillTypes.h"
#include "skills/inventory/InventorySlotType.h"

// The interfaces between an inventory and the other components of its player.
namespace Skelder {

class BaseSkillBehaviour;
class SkillProfile;

// On clients: a slot contains another skill now. Either of the two can be null.
class IInventory {
public:
  virtual ~IInventory() = default;
  virtual void OnSkillAdded(const SkillProfile* newSkill, const SkillProfile* oldSkill) = 0;
};

// On the server: called before a skill is put into its slot, and can still change its numbers. `behaviour` is
// how the character uses weapons of this category, or null for other skills.
class ISkillAdded {
public:
  virtual ~ISkillAdded() = default;
  virtual void OnSkillAdded(const BaseSkillBehaviour* behaviour, SkillProfile& skill) = 0;
};

// Shortens cooldowns. `useCount` is how often the slot's skills have been used.
class ICooldownModifier {
public:
  virtual ~ICooldownModifier() = default;
  // Returns by which fraction of the whole cooldown this use is shortened.
  virtual float GetCooldownReduction(InventorySlotType slot, int32_t useCount) = 0;
  // Returns the cooldown in ticks that the screens show.
  virtual float ApplyCooldownReduction(InventorySlotType slot, int32_t useCount, float cooldown) = 0;
  // Called on the player's own client when it learns how the server has counted the use. Returns by which
  // further fraction the server has shortened the cooldown since `usedAt`.
  virtual float GetReductionSince(InventorySlotType slot, int32_t useCount, Tick usedAt, bool wasReduced) = 0;
};

// Returns by which fraction the cooldowns of specials that last are shortened.
class IReduceCooldownDynamicSpecial {
public:
  virtual ~IReduceCooldownDynamicSpecial() = default;
  virtual float ReduceCooldownDynamicSpecialPercent() const = 0;
};

// The controller of a special that lasts. While it runs, it can't be used again, and its cooldown hasn't
// begun.
class IDynamicSpecial {
public:
  virtual ~IDynamicSpecial() = default;
  virtual bool IsInUse(SkillSubCategory special) const = 0;
};

// Plays the sound of a consumable.
class IConsumable {
public:
  virtual ~IConsumable() = default;
  virtual void OnConsumableUsed(SkillSubCategory consumable) = 0;
};

// Shows a clock above its player with the time that is left of an effect.
class IPlayerSkillCooldown {
public:
  virtual ~IPlayerSkillCooldown() = default;
  virtual void StartPlayerSkillCooldown(float seconds) = 0;
  virtual void EndPlayerSkillCooldown() = 0;
};

}  // namespace Skelder
