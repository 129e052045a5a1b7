#pragma once

#include <cstdint>

#include "engine/Fields.h"

namespace Skelder {

// The rarity of loadout items and characters: another scale than that of skills.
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
