#include "hud/ControlsLook.h"

#include <algorithm>

#include "core/GameConfig.h"

namespace Skelder {

namespace {

using Slot = InventorySlotType;

ButtonLook LookOf(const GameInventoryHolder& inventory, Slot slot, const GameSkillsConfig& skills,
                  SkillCategory category) {
  const SkillProfile* skill = inventory.GetSkillProfileInSlot(slot);
  if (!skill)
    return {.Picture = category == SkillCategory::None ? "" : skills.GetEmptyWeaponSprite(category),
            .Outline = skills.GetRarityUiColor(SkillRarity::None)};
  const SkillObject& kind = skills.GetSkillObject(skill->Category(), skill->SubCategory());
  return {.Picture = kind.GetSpriteRarity(skill->Rarity()),
          .IsHeld = true,
          .Outline = skills.GetRarityColor(skill->Rarity()),
          .CooldownLeft = inventory.GetCooldownTimePercentLeft(slot),
          .IsUnique = skill->Rarity() == SkillRarity::Unique};
}

// True if the player stands on an item that can replace the skill in this slot.
bool CanChange(const GameInventoryHolder& inventory, Slot slot) {
  return inventory.HasSkillInSlot(slot) && inventory.GetInventoryPossibleExchange(slot) &&
         !inventory.GetInventoryForceExchange(slot);
}

}  // namespace

ControlsLook ControlsLook::Of(const GameInventoryHolder& inventory, const GameSkillsConfig& skills) {
  ControlsLook look;
  const std::vector<SkillCategory> categories = inventory.GetAvailableWeapons();
  for (size_t i = 0; i < WeaponSlots.size(); i++) {
    const SkillCategory category = i < categories.size() ? categories[i] : SkillCategory::None;
    look.Weapons[i] = LookOf(inventory, WeaponSlots[i], skills, category);
    look.Weapons[i].CanChange = CanChange(inventory, WeaponSlots[i]);
  }

  look.Special = LookOf(inventory, Slot::Special, skills, SkillCategory::None);
  if (look.Special.CooldownLeft <= 0 && inventory.Behaviour() &&
      inventory.Behaviour()->IsInventoryInBufferMode())
    look.Special.CooldownLeft = 1;

  const bool hasSecond = inventory.HasSkillInSlot(Slot::SecondPotion);
  look.Potions =
      LookOf(inventory, hasSecond ? Slot::SecondPotion : Slot::FirstPotion, skills, SkillCategory::Potion);
  look.Potions.Count = hasSecond + inventory.HasSkillInSlot(Slot::FirstPotion);

  const bool canChange =
      std::ranges::all_of(ConsumableSlots, [&](Slot slot) { return CanChange(inventory, slot); });
  for (size_t i = 0; i < ConsumableSlots.size(); i++) {
    look.Consumables[i] = LookOf(inventory, ConsumableSlots[i], skills, SkillCategory::Consumable);
    look.Consumables[i].CanChange = canChange;
  }
  return look;
}

}  // namespace Skelder
