#include "core/GroundLook.h"

namespace Skelder {

GroundLook ReadGroundLook(std::span<const uint8_t> bytes) {
  ByteReader reader(bytes);
  GroundLook look;
  look.Side = reader.UInt16();
  look.Width = reader.UInt16();
  for (Bytes* picture : {&look.Land, &look.Paths}) {
    auto pixels = reader.Take(size_t{4} * look.Side * look.Side);
    picture->assign(pixels.begin(), pixels.end());
  }
  return look;
}

Bytes WriteGroundLook(const GroundLook& look) {
  ByteWriter writer;
  writer.UInt16(look.Side);
  writer.UInt16(look.Width);
  writer.Raw(look.Land);
  writer.Raw(look.Paths);
  return writer.Take();
}

}  // namespace Skelder
