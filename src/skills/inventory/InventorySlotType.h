#pragma once

#include <cstdint>

#include "engine/Fields.h"

namespace Skelder {

// The places of a player's inventory. Masks over slots use the bit of the slot's value.
enum class InventorySlotType : uint8_t {
  None,
  Special,
  FirstWeapon,
  SecondWeapon,
  ThirdWeapon,
  FirstConsumable,
  SecondConsumable,
  FirstPotion,
  SecondPotion,
};
constexpr auto EnumTable(InventorySlotType) {
  using enum InventorySlotType;
  return EnumNames<InventorySlotType>({{"None", None},
                                       {"Special", Special},
                                       {"FirstWeapon", FirstWeapon},
                                       {"SecondWeapon", SecondWeapon},
                                       {"ThirdWeapon", ThirdWeapon},
                                       {"FirstConsumable", FirstConsumable},
                                       {"SecondConsumable", SecondConsumable},
                                       {"FirstPotion", FirstPotion},
                                       {"SecondPotion", SecondPotion}});
}

}  // namespace Skelder
