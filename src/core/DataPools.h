#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <vector>

namespace Skelder {

// Keeps the last samples and returns one of the largest.
class MaxDataPool {
public:
  explicit MaxDataPool(size_t maxSize) : _maxSize(maxSize) { _sortedData.reserve(maxSize + 1); }
  void Add(int32_t sample);
  // Leaves out the largest samples, as many as `ignoreFraction` says, and returns the largest of the rest.
  // Returns 0 without samples.
  int32_t GetTop(float ignoreFraction);

private:
  std::deque<int32_t> _dataPool;
  std::vector<int32_t> _sortedData;
  size_t _maxSize;
};

class AverageDataPool {
public:
  explicit AverageDataPool(size_t maxSize) : _maxSize(maxSize) {}
  void Add(int32_t sample);
  // Rounded to the nearest integer, and from the middle to the even one. Returns 0 without samples.
  int32_t GetAverage() const;
  // Without samples, the highest value is the lowest possible integer, and the lowest value the highest.
  int32_t GetMaxValue() const;
  int32_t GetMinValue() const;
  void Clear();

private:
  std::deque<int32_t> _dataPool;
  int64_t _dataSum = 0;
  size_t _maxSize;
};

}  // namespace Skelder
