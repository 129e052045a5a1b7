#pragma once

#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/Fields.h"

namespace Skelder {

// A stored list whose entries are found by their `Id`. If two entries have the same id, the later one is
// found, but the list contains both.
template <class Id, class T>
class TypeIdMap {
public:
  TypeIdMap() = default;
  explicit TypeIdMap(std::vector<T> types) : _types(std::move(types)) {
    for (size_t i = 0; i < _types.size(); i++) _typeMap[_types[i].Id] = i;
  }

  const T& GetById(const Id& id) const {
    if (const T* found = Find(id)) return *found;
    if constexpr (std::is_convertible_v<Id, std::string>) {
      throw std::invalid_argument("Invalid typeId " + std::string(id));
    } else {
      throw std::invalid_argument("Invalid typeId " + std::to_string(static_cast<int64_t>(id)));
    }
  }
  const T& GetById(const Id& id, const T& otherwise) const {
    const T* found = Find(id);
    return found ? *found : otherwise;
  }
  const T* Find(const Id& id) const {
    auto found = _typeMap.find(id);
    return found == _typeMap.end() ? nullptr : &_types[found->second];
  }

  auto begin() const { return _types.begin(); }
  auto end() const { return _types.end(); }
  size_t Count() const { return _types.size(); }

private:
  std::vector<T> _types;
  std::map<Id, size_t> _typeMap;
};

}  // namespace Skelder
