/*
 * Gives the quadtree its function for reading or writing one cell; the two must agree on the
 * bytes, or stored maps become unreadable.
 */
#include "core/BiomeMap.h"

namespace Skelder {

BiomeMap ReadBiomeMap(std::span<const uint8_t> bytes) {
  ByteReader reader(bytes);
  return BiomeMap(reader, [](ByteReader& from) { return Read<BiomeCell>(from); });
}

Bytes WriteBiomeMap(const BiomeMap& map) {
  ByteWriter writer;
  map.Write(writer, [](ByteWriter& to, const BiomeCell& cell) { Write(to, cell); });
  return writer.Take();
}

}  // namespace Skelder
