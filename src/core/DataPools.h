#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <vector>

namespace Skelder {

// The last samples of a window; answers with one of the largest.
class MaxDataPool {
public:
  explicit MaxDataPool(size_t maxSize) : _maxSize(maxSize) { _sortedData.reserve(maxSize + 1); }
  void Add(int32_t sample);
  // The largest sample once that fraction of the largest has been set aside; 0 without samples.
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
  // To the nearest integer, halves to the even neighbour; 0 without samples.
  int32_t GetAverage() const;
  // Without samples the highest is the lowest there is, and the other way round.
  int32_t GetMaxValue() const;
  int32_t GetMinValue() const;
  void Clear();

private:
  std::deque<int32_t> _dataPool;
  int64_t _dataSum = 0;
  size_t _maxSize;
};

}  // namespace Skelder
