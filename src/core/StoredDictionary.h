#pragma once

#include <initializer_list>
#include <map>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "engine/Json.h"

namespace Skelder {

// A dictionary that keeps the order in which its entries stand in the file. Weighted random choices depend on
// this order.
template <class K, class V>
class StoredDictionary {
public:
  StoredDictionary() = default;
  StoredDictionary(std::initializer_list<std::pair<K, V>> entries) : _entries(entries) {}

  const V* Find(const K& key) const {
    for (const auto& entry : _entries)
      if (entry.first == key) return &entry.second;
    return nullptr;
  }
  const V& At(const K& key) const {
    if (const V* found = Find(key)) return *found;
    throw std::out_of_range("there is no entry for " + Text(key));
  }
  // Adds an empty value if the key is new.
  V& operator[](const K& key) {
    if (const V* found = Find(key)) return const_cast<V&>(*found);
    return _entries.emplace_back(key, V{}).second;
  }
  std::vector<K> Keys() const {
    std::vector<K> keys;
    for (const auto& entry : _entries) keys.push_back(entry.first);
    return keys;
  }
  std::vector<V> Values() const {
    std::vector<V> values;
    for (const auto& entry : _entries) values.push_back(entry.second);
    return values;
  }
  size_t Count() const { return _entries.size(); }
  bool IsEmpty() const { return _entries.empty(); }
  auto begin() const { return _entries.begin(); }
  auto end() const { return _entries.end(); }
  bool operator==(const StoredDictionary&) const = default;

  // Reads a JSON object.
  void ReadFrom(const JsonValue& json) {
    _entries.clear();
    json.ForEachMember([&](const std::string& key, const JsonValue& value) {
      if constexpr (NamedEnum<K>) {
        auto known = EnumByName<K>(key);
        if (!known) JsonDetail::FailUnknownKey(json, key, JsonDetail::KnownNames<K>());
        _entries.emplace_back(*known, ReadJson<V>(value));
      } else {
        _entries.emplace_back(key, ReadJson<V>(value));
      }
    });
  }

private:
  static std::string Text(const K& key) {
    if constexpr (NamedEnum<K>) {
      return std::string(NameOf(key));
    } else {
      return std::string(key);
    }
  }

  std::vector<std::pair<K, V>> _entries;
};

}  // namespace Skelder
