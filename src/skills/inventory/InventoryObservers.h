#pragma once

#include <cstdint>

#include "skills/SkillTypes.h"
#include "skills/inventory/InventorySlotType.h"

// An inventory tells and asks the other components of its player through these.
namespace Skelder {

class BaseSkillBehaviour;
class SkillProfile;

// On clients: a slot holds another skill now. Either of the two may be none.
class IInventory {
public:
  virtual ~IInventory() = default;
  virtual void OnSkillAdded(const SkillProfile* newSkill, const SkillProfile* oldSkill) = 0;
};

// On the server, before a skill takes its slot: the last to change its numbers. `behaviour` is the
// character's own for weapons of that category, none for other skills.
class ISkillAdded {
public:
  virtual ~ISkillAdded() = default;
  virtual void OnSkillAdded(const BaseSkillBehaviour* behaviour, SkillProfile& skill) = 0;
};

// Shortens cooldowns. `useCount` tells how often the slot's skills have been used.
class ICooldownModifier {
public:
  virtual ~ICooldownModifier() = default;
  // The fraction of the whole cooldown that a use is spared.
  virtual float GetCooldownReduction(InventorySlotType slot, int32_t useCount) = 0;
  // The cooldown in ticks that the screens show.
  virtual float ApplyCooldownReduction(InventorySlotType slot, int32_t useCount, float cooldown) = 0;
};

// The fraction by which specials that last wait less.
class IReduceCooldownDynamicSpecial {
public:
  virtual ~IReduceCooldownDynamicSpecial() = default;
  virtual float ReduceCooldownDynamicSpecialPercent() const = 0;
};

// On the controller of a special that lasts: while it runs, it can't be used again, and its cooldown has not
// begun.
class IDynamicSpecial {
public:
  virtual ~IDynamicSpecial() = default;
  virtual bool IsInUse(SkillSubCategory special) const = 0;
};

// Sounds the use of a consumable.
class IConsumable {
public:
  virtual ~IConsumable() = default;
  virtual void OnConsumableUsed(SkillSubCategory consumable) = 0;
};

// Shows over its player how long an effect still runs.
class IPlayerSkillCooldown {
public:
  virtual ~IPlayerSkillCooldown() = default;
  virtual void StartPlayerSkillCooldown(float seconds) = 0;
  virtual void EndPlayerSkillCooldown() = 0;
};

}  // namespace Skelder
