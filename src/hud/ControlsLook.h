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

// The looks of all buttons of the match, worked out from the player's inventory.
struct ControlsLook {
  std::array<ButtonLook, 3> Weapons;
  std::array<ButtonLook, 2> Consumables;
  ButtonLook Special, Potions;

  static ControlsLook Of(const GameInventoryHolder& inventory, const GameSkillsConfig& skills);
};

}  // namespace Skelder
