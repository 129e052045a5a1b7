#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/Fields.h"
#include "engine/Math.h"
#include "engine/Tick.h"

// How values are written for the match protocol. Every record is written as its fields in the order of their
// declaration, with nothing in between. Numbers are little-endian.
namespace Skelder {

using Bytes = std::vector<uint8_t>;

// Received bytes that can't be valid. It is caught where messages are received, and never passes through a
// step.
class WireError : public std::runtime_error {
public:
  using std::runtime_error::runtime_error;
};

class ByteWriter {
public:
  // Deadlines are written relative to this tick.
  explicit ByteWriter(Tick now = {}) : Now(now) { _data.reserve(64); }

  void Byte(uint8_t value) { _data.push_back(value); }
  void Bool(bool value) { Byte(value ? 1 : 0); }
  void Int16(int16_t value) { Fixed(static_cast<uint16_t>(value), 2); }
  void UInt16(uint16_t value) { Fixed(value, 2); }
  void Int32(int32_t value) { Fixed(static_cast<uint32_t>(value), 4); }
  void Float(float value);
  void Double(double value);
  void PackedUnsigned(uint64_t value);
  void PackedSigned(int32_t value);
  // No string and an empty string are written differently.
  void String(std::optional<std::string_view> value);
  void BytesWithSize(std::span<const uint8_t> value);
  void Raw(std::span<const uint8_t> value) { _data.insert(_data.end(), value.begin(), value.end()); }
  // The number of items in an array, at most 65535.
  void Count(size_t count);

  const Bytes& Data() const { return _data; }
  Bytes Take() { return std::move(_data); }
  size_t Size() const { return _data.size(); }
  void Clear() { _data.clear(); }

  Tick Now;

private:
  void Fixed(uint64_t value, size_t bytes) {
    static_assert(std::endian::native == std::endian::little);
    uint8_t raw[8];
    std::memcpy(raw, &value, 8);
    _data.insert(_data.end(), raw, raw + bytes);
  }
  Bytes _data;
};

// Throws WireError for the first value that can't be read: if the bytes end early, if a length is larger than
// what is left, if a float isn't finite, if a position lies outside any map, or if an enumeration has no such
// value.
class ByteReader {
public:
  static constexpr float FarthestPlace = 10'000;

  explicit ByteReader(std::span<const uint8_t> data, Tick now = {}) : Now(now), _data(data) {}

  uint8_t Byte() { return Take(1)[0]; }
  bool Bool() { return Byte() != 0; }
  int16_t Int16() { return static_cast<int16_t>(Fixed(2)); }
  uint16_t UInt16() { return static_cast<uint16_t>(Fixed(2)); }
  int32_t Int32() { return static_cast<int32_t>(static_cast<uint32_t>(Fixed(4))); }
  float Float();
  double Double();
  // Part of a position or a direction. Its absolute value is at most FarthestPlace.
  float Coordinate();
  uint64_t PackedUnsigned64();
  uint32_t PackedUnsigned();
  int32_t PackedSigned();
  std::optional<std::string> String();
  Bytes BytesWithSize();
  std::span<const uint8_t> Take(size_t count) {
    if (count > Left()) ThrowTooShort(count);
    _at += count;
    return _data.subspan(_at - count, count);
  }
  // The number of items in an array. Each item takes at least `itemBytes`. Throws if that is more than what
  // is left.
  size_t Count(size_t itemBytes = 1);

  size_t Left() const { return _data.size() - _at; }
  bool AtEnd() const { return Left() == 0; }

  // 16-bit ticks are restored to the full ticks closest to this one.
  Tick Now;

private:
  uint64_t Fixed(size_t bytes) {
    uint64_t value = 0;
    std::memcpy(&value, Take(bytes).data(), bytes);
    return value;
  }
  [[noreturn]] void ThrowTooShort(size_t wanted) const;
  std::span<const uint8_t> _data;
  size_t _at = 0;
};

template <class T>
void Write(ByteWriter& writer, const T& value);
template <class T>
void Read(ByteReader& reader, T& value);
template <class T>
T Read(ByteReader& reader) {
  T value{};
  Read(reader, value);
  return value;
}

template <class T>
constexpr bool IsVector = false;
template <class T>
constexpr bool IsVector<std::vector<T>> = true;

// A type that isn't written field by field has the functions WriteTo(ByteWriter&) and ReadFrom(ByteReader&).
template <class T>
concept HasOwnWireForm = requires(T value, const T& constant, ByteWriter& writer, ByteReader& reader) {
  constant.WriteTo(writer);
  value.ReadFrom(reader);
};

template <class T>
void Write(ByteWriter& writer, const T& value) {
  if constexpr (HasOwnWireForm<T>) {
    value.WriteTo(writer);
  } else if constexpr (HasFields<T>) {
    ForEachField(value, [&](std::string_view, const auto& field) { Write(writer, field); });
  } else if constexpr (std::is_enum_v<T>) {
    Write(writer, static_cast<std::underlying_type_t<T>>(value));
  } else if constexpr (std::is_same_v<T, bool>) {
    writer.Bool(value);
  } else if constexpr (std::is_integral_v<T> && sizeof(T) == 1) {
    writer.Byte(static_cast<uint8_t>(value));
  } else if constexpr (std::is_integral_v<T> && sizeof(T) == 2) {
    writer.UInt16(static_cast<uint16_t>(value));
  } else if constexpr (std::is_same_v<T, int32_t>) {
    writer.PackedSigned(value);
  } else if constexpr (std::is_unsigned_v<T>) {
    writer.PackedUnsigned(value);
  } else if constexpr (std::is_same_v<T, float>) {
    writer.Float(value);
  } else if constexpr (std::is_same_v<T, double>) {
    writer.Double(value);
  } else if constexpr (std::is_same_v<T, Vec2>) {
    writer.Float(value.x), writer.Float(value.y);
  } else if constexpr (std::is_same_v<T, Vec3>) {
    writer.Float(value.x), writer.Float(value.y), writer.Float(value.z);
  } else if constexpr (std::is_same_v<T, Ticks>) {
    writer.Int16(ClampTo<int16_t>(value.Count));
  } else if constexpr (std::is_same_v<T, Tick>) {
    writer.Int16(value.ToWire());
  } else if constexpr (std::is_same_v<T, Deadline>) {
    writer.Int16(value.ToWire(writer.Now));
  } else if constexpr (std::is_same_v<T, Bytes>) {
    writer.BytesWithSize(value);
  } else if constexpr (std::is_same_v<T, std::string>) {
    writer.String(value);
  } else if constexpr (std::is_same_v<T, std::optional<std::string>>) {
    writer.String(value ? std::optional<std::string_view>(*value) : std::nullopt);
  } else {
    static_assert(IsVector<T>, "no wire form for this type");
    writer.Count(value.size());
    for (const auto& item : value) Write(writer, item);
  }
}

template <class T>
void Read(ByteReader& reader, T& value) {
  if constexpr (HasOwnWireForm<T>) {
    value.ReadFrom(reader);
  } else if constexpr (HasFields<T>) {
    ForEachField(value, [&](std::string_view, auto& field) { Read(reader, field); });
  } else if constexpr (std::is_enum_v<T>) {
    value = static_cast<T>(Read<std::underlying_type_t<T>>(reader));
    if constexpr (NamedEnum<T>)
      if (!IsKnown(value)) throw WireError("an unknown kind: " + std::to_string(static_cast<int64_t>(value)));
  } else if constexpr (std::is_same_v<T, bool>) {
    value = reader.Bool();
  } else if constexpr (std::is_integral_v<T> && sizeof(T) == 1) {
    value = static_cast<T>(reader.Byte());
  } else if constexpr (std::is_integral_v<T> && sizeof(T) == 2) {
    value = static_cast<T>(reader.UInt16());
  } else if constexpr (std::is_same_v<T, int32_t>) {
    value = reader.PackedSigned();
  } else if constexpr (std::is_same_v<T, uint32_t>) {
    value = reader.PackedUnsigned();
  } else if constexpr (std::is_unsigned_v<T>) {
    value = reader.PackedUnsigned64();
  } else if constexpr (std::is_same_v<T, float>) {
    value = reader.Float();
  } else if constexpr (std::is_same_v<T, double>) {
    value = reader.Double();
  } else if constexpr (std::is_same_v<T, Vec2>) {
    value.x = reader.Coordinate(), value.y = reader.Coordinate();
  } else if constexpr (std::is_same_v<T, Vec3>) {
    value.x = reader.Coordinate(), value.y = reader.Coordinate(), value.z = reader.Coordinate();
  } else if constexpr (std::is_same_v<T, Ticks>) {
    value = Ticks(reader.Int16());
  } else if constexpr (std::is_same_v<T, Tick>) {
    value = Tick::FromWire(reader.Int16(), reader.Now);
  } else if constexpr (std::is_same_v<T, Deadline>) {
    value = Deadline::FromWire(reader.Int16(), reader.Now);
  } else if constexpr (std::is_same_v<T, Bytes>) {
    value = reader.BytesWithSize();
  } else if constexpr (std::is_same_v<T, std::string>) {
    value = reader.String().value_or("");
  } else if constexpr (std::is_same_v<T, std::optional<std::string>>) {
    value = reader.String();
  } else {
    static_assert(IsVector<T>, "no wire form for this type");
    size_t count = reader.Count();
    value.clear();
    value.reserve(count);
    for (size_t i = 0; i < count; i++) value.push_back(Read<typename T::value_type>(reader));
  }
}

// Convert a single value to bytes and back. ToValue throws if some bytes are left.
template <class T>
Bytes ToBytes(const T& value, Tick now = {}) {
  ByteWriter writer(now);
  Write(writer, value);
  return writer.Take();
}
template <class T>
T ToValue(std::span<const uint8_t> data, Tick now = {}) {
  ByteReader reader(data, now);
  T value = Read<T>(reader);
  if (!reader.AtEnd()) throw WireError(std::to_string(reader.Left()) + " bytes left over");
  return value;
}

}  // namespace Skelder
