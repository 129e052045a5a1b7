#pragma once

#include <functional>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Skelder {

// A list without order or duplicates, in which adding and removing take constant time. While it is locked, it
// can be walked by index; elements that are added or removed meanwhile wait for Unlock.
template <class T, class Hash = std::hash<T>>
class FastList {
public:
  explicit FastList(size_t capacity = 10) {
    _list.reserve(capacity);
    _indexMap.reserve(capacity);
  }

  void Add(const T& value) {
    if (_locked) {
      _lockedOperations.push_back({Operation::Add, value});
    } else if (_indexMap.try_emplace(value, _list.size()).second) {
      _list.push_back(value);
    }
  }

  // The last element takes the place of the removed one.
  void Remove(const T& value) {
    if (_locked) {
      _lockedOperations.push_back({Operation::Remove, value});
      return;
    }
    auto found = _indexMap.find(value);
    if (found == _indexMap.end()) return;
    size_t index = found->second;
    _indexMap.erase(found);
    if (index + 1 < _list.size()) {
      _list[index] = std::move(_list.back());
      _indexMap[_list[index]] = index;
    }
    _list.pop_back();
  }

  // Doesn't unlock the list, and keeps the changes that wait for Unlock.
  void Clear() {
    _indexMap.clear();
    _list.clear();
  }

  size_t Count() const { return _list.size(); }
  const T& operator[](size_t index) const { return _list[index]; }

  void Lock() { _locked = true; }
  // Whether adds and removes wait for Unlock.
  bool IsChanging() const { return !_lockedOperations.empty(); }
  void Unlock() {
    _locked = false;
    for (auto& [operation, value] : std::exchange(_lockedOperations, {}))
      operation == Operation::Add ? Add(value) : Remove(value);
  }

private:
  enum class Operation { Add, Remove };
  std::vector<T> _list;
  std::unordered_map<T, size_t, Hash> _indexMap;
  std::vector<std::pair<Operation, T>> _lockedOperations;
  bool _locked = false;
};

}  // namespace Skelder
