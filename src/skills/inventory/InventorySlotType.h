#pragma once

#include <cstdint>

#include "engine/Fields.h"

namespace Skelder {

// The slots of a player's inventory. Masks of slots have the bit with the slot's number.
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
