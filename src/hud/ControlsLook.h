#pragma once

#include <array>

#include "hud/ButtonView.h"
#include "skills/inventory/GameInventoryHolder.h"

namespace Skelder {

class GameSkillsConfig;

inline constexpr std::array WeaponSlots = {InventorySlotType::FirstWeapon, InventorySlotType::SecondWeapon,
                                           InventorySlotType::ThirdWeapon};
inline constexpr std::array ConsumableSlots = {InventorySlotType::FirstConsumable,
                                               InventorySlotType::SecondConsumable};

// What all buttons of the match show, calculated from the player's inventory.
struct ControlsLook {
  std::array<ButtonLook, 3> Weapons;
  std::array<ButtonLook, 2> Consumables;
  ButtonLook Special, Potions;

  static ControlsLook Of(const GameInventoryHolder& inventory, const GameSkillsConfig& skills);
};

}  // namespace Skelder
