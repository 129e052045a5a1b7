#pragma once

#include <cstdint>
#include <span>

#include "core/QuadTree.h"
#include "engine/Fields.h"

// The kind of ground at each place of an arena: one stored map a scene, read alike by server and clients.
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

// A kind of ground and which lake, ice patch or bush it belongs to; 0 belongs to none.
struct BiomeCell {
  BiomeType Type = BiomeType::None;
  uint8_t Id = 0;

  auto operator<=>(const BiomeCell&) const = default;
  static constexpr auto Fields = FieldList(Field("Type", &BiomeCell::Type), Field("Id", &BiomeCell::Id));
};

using BiomeMap = QuadTree<BiomeCell>;

// The stored form of a map, the resource "Biome" + scene name. To make one, construct a BiomeMap from a
// function and store its bytes. Reading throws WireError for bytes that are no map; bytes after it don't
// matter.
BiomeMap ReadBiomeMap(std::span<const uint8_t> bytes);
Bytes WriteBiomeMap(const BiomeMap& map);

}  // namespace Skelder
