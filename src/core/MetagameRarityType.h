#pragma once

#include <cstdint>

#include "engine/Fields.h"

namespace Skelder {

// The rarity of loadout items and characters. Skills have a scale of their own.
enum class MetagameRarityType : uint8_t { None, Common, Rare, Epic, Legendary, Unique };
constexpr auto EnumTable(MetagameRarityType) {
  using enum MetagameRarityType;
  return EnumNames<MetagameRarityType>({{"None", None},
                                        {"Common", Common},
                                        {"Rare", Rare},
                                        {"Epic", Epic},
                                        {"Legendary", Legendary},
                                        {"Unique", Unique}});
}

}  // namespace Skelder
