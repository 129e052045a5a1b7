#include "net/NetworkData.h"

namespace Skelder {

namespace {

constexpr size_t MostItems = 255;
// Skills need one level at most. The limit protects the stack from received data.
constexpr int MaxDepth = 8;

void WriteCount(ByteWriter& writer, size_t count) {
  if (count > MostItems)
    throw std::length_error("attributes: " + std::to_string(count) + " items can't be written");
  writer.Byte(static_cast<uint8_t>(count));
}

// Every value has a fixed size here, also 32-bit integers, unlike in other records.
template <class T>
void WriteValue(ByteWriter& writer, const T& value) {
  static_assert(std::is_same_v<T, float> || sizeof(T) <= 2);
  Write(writer, value);
}
void WriteValue(ByteWriter& writer, int32_t value) {
  writer.Int32(value);
}
void WriteValue(ByteWriter& writer, const NetworkData& value) {
  value.Serialize(writer);
}
template <class T>
void WriteValue(ByteWriter& writer, const std::vector<T>& list) {
  WriteCount(writer, list.size());
  for (T item : list) WriteValue(writer, item);
}

template <class T>
void ReadValue(ByteReader& reader, T& value) {
  static_assert(std::is_same_v<T, float> || sizeof(T) <= 2);
  Read(reader, value);
}
void ReadValue(ByteReader& reader, int32_t& value) {
  value = reader.Int32();
}
template <class T>
void ReadValue(ByteReader& reader, std::vector<T>& list) {
  list.resize(reader.Byte());
  for (T& item : list) ReadValue(reader, item);
}

}  // namespace

template <class Self, class F>
void NetworkData::ForEachDictionary(Self& self, const F& call) {
  call(self._networkDictionary);
  call(self._booleanDictionary);
  call(self._byteDictionary);
  call(self._shortDictionary);
  call(self._integerDictionary);
  call(self._floatDictionary);
  call(self._integerListDictionary);
  call(self._floatListDictionary);
}

uint8_t NetworkData::GetByteActiveDictionaries() const {
  int bits = 0, bit = 1;
  ForEachDictionary(*this, [&](const auto& dictionary) {
    if (dictionary.Count()) bits |= bit;
    bit <<= 1;
  });
  return static_cast<uint8_t>(bits);
}

void NetworkData::Serialize(ByteWriter& writer) const {
  writer.Byte(GetByteActiveDictionaries());
  ForEachDictionary(*this, [&](const auto& dictionary) {
    if (!dictionary.Count()) return;
    WriteCount(writer, dictionary.Count());
    for (const auto& entry : dictionary) {
      writer.Byte(static_cast<uint8_t>(entry.Key));
      WriteValue(writer, entry.Value);
    }
  });
}

void NetworkData::Deserialize(ByteReader& reader) {
  Deserialize(reader, 0);
}

void NetworkData::Deserialize(ByteReader& reader, int depth) {
  if (depth > MaxDepth) throw WireError("attributes nested too deeply");
  int present = reader.Byte();
  ForEachDictionary(*this, [&]<class T>(DataTypeDictionary<T>& dictionary) {
    bool isPresent = present & 1;
    present >>= 1;
    if (!isPresent) return;
    for (int count = reader.Byte(); count > 0; count--) {
      // Keep keys that have no name here: a newer server may send them, and they must be written back
      // unchanged.
      auto key = static_cast<NetworkDataType>(reader.Byte());
      if (dictionary.Find(key))
        throw WireError("attribute " + std::to_string(static_cast<int>(key)) + " is there twice");
      T& value = dictionary[key];
      if constexpr (std::is_same_v<T, NetworkData>) {
        value.Deserialize(reader, depth + 1);
      } else {
        ReadValue(reader, value);
      }
    }
  });
}

}  // namespace Skelder
