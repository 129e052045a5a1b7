/*
 * Holds the longer halves of ByteWriter and ByteReader, which must mirror each other byte for
 * byte. Whole numbers can be packed, so that small ones take fewer bytes. The reader checks values
 * as it takes them and throws WireError for what it can't accept.
 */
#include "engine/Bytes.h"

namespace Skelder {

void ByteWriter::Float(float value) {
  Fixed(std::bit_cast<uint32_t>(value), 4);
}
void ByteWriter::Double(double value) {
  Fixed(std::bit_cast<uint64_t>(value), 8);
}

// The first byte tells the size. Up to 240 it is the value itself, 241 to 248 mean one more byte,
// 249 means two, and 250 to 255 mean three to eight. For example, 1000 - 240 = 760 = 2 * 256 + 248
// is written as 243, 248.
void ByteWriter::PackedUnsigned(uint64_t value) {
  if (value <= 240) {
    Byte(static_cast<uint8_t>(value));
  } else if (value <= 2287) {
    Byte(static_cast<uint8_t>((value - 240) / 256 + 241));
    Byte(static_cast<uint8_t>((value - 240) % 256));
  } else if (value <= 67823) {
    Byte(249);
    Byte(static_cast<uint8_t>((value - 2288) / 256));
    Byte(static_cast<uint8_t>((value - 2288) % 256));
  } else {
    // Values from 67824 on need at least three bytes. The loop stops at 8, since a shift by 64
    // bits is undefined.
    size_t bytes = 3;
    while (bytes < 8 && value >> (8 * bytes)) bytes++;
    Byte(static_cast<uint8_t>(247 + bytes));
    Fixed(value, bytes);
  }
}

void ByteWriter::PackedSigned(int32_t value) {
  // Moves the sign to the lowest bit, so that small negative numbers stay short too: 0, -1, 1, -2
  // become 0, 1, 2, 3.
  PackedUnsigned((static_cast<uint32_t>(value) << 1) ^ static_cast<uint32_t>(value >> 31));
}

void ByteWriter::String(std::optional<std::string_view> value) {
  Bool(value.has_value());
  if (!value) return;
  size_t length = value->size();
  // Seven bits of the length per byte, lowest first. The top bit says that more follow: 300
  // becomes 0xAC, 0x02.
  for (; length >= 0x80; length >>= 7) Byte(static_cast<uint8_t>(length | 0x80));
  Byte(static_cast<uint8_t>(length));
  _data.insert(_data.end(), value->begin(), value->end());
}

void ByteWriter::BytesWithSize(std::span<const uint8_t> value) {
  // ByteReader::BytesWithSize expects this flag and takes false as no bytes at all.
  Bool(true);
  PackedUnsigned(value.size());
  Raw(value);
}

void ByteWriter::Count(size_t count) {
  if (count > 65535) throw std::length_error("an array of " + std::to_string(count) + " items can't be sent");
  UInt16(static_cast<uint16_t>(count));
}

void ByteReader::ThrowTooShort(size_t wanted) const {
  throw WireError("wanted " + std::to_string(wanted) + " bytes, " + std::to_string(Left()) + " are left");
}

float ByteReader::Float() {
  float value = std::bit_cast<float>(static_cast<uint32_t>(Fixed(4)));
  if (!std::isfinite(value)) throw WireError("a number that is not finite");
  return value;
}

float ByteReader::Coordinate() {
  // Float has already refused NaN, which would pass the comparison below.
  float value = Float();
  if (std::abs(value) > FarthestPlace) throw WireError("a place outside any map");
  return value;
}

double ByteReader::Double() {
  double value = std::bit_cast<double>(Fixed(8));
  if (!std::isfinite(value)) throw WireError("a number that is not finite");
  return value;
}

uint64_t ByteReader::PackedUnsigned64() {
  uint8_t first = Byte();
  if (first <= 240) return first;
  if (first <= 248) return 240 + 256u * (first - 241u) + Byte();
  if (first == 249) {
    // Read in a statement of its own, because C++ doesn't fix the order of two reads within one
    // sum.
    uint32_t high = Byte();
    return 2288 + 256 * high + Byte();
  }
  return Fixed(first - 247u);
}

uint32_t ByteReader::PackedUnsigned() {
  uint64_t value = PackedUnsigned64();
  if (value > 0xFFFFFFFFu) throw WireError("a 32-bit number out of range");
  return static_cast<uint32_t>(value);
}

int32_t ByteReader::PackedSigned() {
  uint32_t value = PackedUnsigned();
  // Undoes the step in ByteWriter::PackedSigned: 3 becomes 1 with all bits flipped, which is -2.
  return static_cast<int32_t>((value >> 1) ^ (0u - (value & 1)));
}

std::optional<std::string> ByteReader::String() {
  if (!Bool()) return std::nullopt;
  size_t length = 0;
  for (int shift = 0;; shift += 7) {
    uint8_t part = Byte();
    length |= static_cast<size_t>(part & 0x7F) << shift;
    if (!(part & 0x80)) break;
    // A length has at most five bytes, with shifts from 0 to 28. A fifth byte that announces
    // another one is refused.
    if (shift >= 28) throw WireError("a text length out of range");
  }
  auto text = Take(length);
  return std::string(text.begin(), text.end());
}

Bytes ByteReader::BytesWithSize() {
  if (!Bool()) return {};
  auto taken = Take(PackedUnsigned());
  return {taken.begin(), taken.end()};
}

size_t ByteReader::Count(size_t itemBytes) {
  size_t count = UInt16();
  // Checked before the caller reserves memory, so that a short message can't claim a large array.
  if (count * itemBytes > Left())
    throw WireError("an array of " + std::to_string(count) + " items in " + std::to_string(Left()) +
                    " bytes");
  return count;
}

}  // namespace Skelder
