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

// What all buttons of the match show, from what the player has.
struct ControlsLook {
  std::array<ButtonLook, 3> Weapons;
  std::array<ButtonLook, 2> Consumables;
  ButtonLook Special, Potions;

  static ControlsLook Of(const GameInventoryHolder& inventory, const GameSkillsConfig& skills);
};

}  // namespace Skelder
