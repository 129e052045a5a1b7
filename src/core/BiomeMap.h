#pragma once

#include <cstdint>
#include <span>

#include "core/QuadTree.h"
#include "engine/Fields.h"

// The kind of ground at each place of an arena. Each scene has one stored map, which server and clients
// share.
namespace Skelder {

enum class BiomeType : uint8_t {
  None,
  Water,
  Ice,
  Snow,
  GrassDefault,
  Cave,
  Wood,
  Rock,
  BushDefault,
  BushSavannah,
  BushJungle,
  GrassSavannah,
};
constexpr auto EnumTable(BiomeType) {
  return EnumNames<BiomeType>({{"None", BiomeType::None},
                               {"Water", BiomeType::Water},
                               {"Ice", BiomeType::Ice},
                               {"Snow", BiomeType::Snow},
                               {"GrassDefault", BiomeType::GrassDefault},
                               {"Cave", BiomeType::Cave},
                               {"Wood", BiomeType::Wood},
                               {"Rock", BiomeType::Rock},
                               {"BushDefault", BiomeType::BushDefault},
                               {"BushSavannah", BiomeType::BushSavannah},
                               {"BushJungle", BiomeType::BushJungle},
                               {"GrassSavannah", BiomeType::GrassSavannah}});
}

// A kind of ground, and the id of the lake, ice patch or bush to which it belongs, or 0.
struct BiomeCell {
  BiomeType Type = BiomeType::None;
  uint8_t Id = 0;

  auto operator<=>(const BiomeCell&) const = default;
  static constexpr auto Fields = FieldList(Field("Type", &BiomeCell::Type), Field("Id", &BiomeCell::Id));
};

using BiomeMap = QuadTree<BiomeCell>;

// Reads a stored map, the resource "Biome" + name of the scene. Throws WireError if the bytes aren't a map;
// extra bytes are ignored. To make a map, construct a BiomeMap from a function and store its bytes.
BiomeMap ReadBiomeMap(std::span<const uint8_t> bytes);
Bytes WriteBiomeMap(const BiomeMap& map);

}  // namespace Skelder
