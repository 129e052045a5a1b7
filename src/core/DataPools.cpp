/*
 * Keeps sliding windows of samples, from which the oldest drops out when there are more than
 * _maxSize. MaxDataPool sorts at each query; AverageDataPool keeps a running sum, which must
 * change with each sample added or removed.
 */
#include "core/DataPools.h"

#include <algorithm>
#include <limits>

#include "engine/Numbers.h"

namespace Skelder {

void MaxDataPool::Add(int32_t sample) {
  _dataPool.push_back(sample);
  if (_dataPool.size() > _maxSize) _dataPool.pop_front();
}

int32_t MaxDataPool::GetTop(float ignoreFraction) {
  if (_dataPool.empty()) return 0;
  // Sorts a copy, since Add relies on the order of arrival to drop the oldest.
  _sortedData.assign(_dataPool.begin(), _dataPool.end());
  std::sort(_sortedData.begin(), _sortedData.end());
  // `ignoreFraction` must lie between 0 and 1. With nine samples and 0.25, the index is 0.75 * 8 =
  // 6, the third largest.
  return _sortedData[Truncate<size_t>((1 - ignoreFraction) * static_cast<float>(_sortedData.size() - 1))];
}

void AverageDataPool::Add(int32_t sample) {
  _dataPool.push_back(sample);
  _dataSum += sample;
  if (_dataPool.size() <= _maxSize) return;
  _dataSum -= _dataPool.front();
  _dataPool.pop_front();
}

int32_t AverageDataPool::GetAverage() const {
  if (_dataPool.empty()) return 0;
  return RoundHalfEven(static_cast<float>(_dataSum) / static_cast<float>(_dataPool.size()));
}

int32_t AverageDataPool::GetMaxValue() const {
  int32_t highest = std::numeric_limits<int32_t>::min();
  for (int32_t sample : _dataPool) highest = std::max(highest, sample);
  return highest;
}

int32_t AverageDataPool::GetMinValue() const {
  int32_t lowest = std::numeric_limits<int32_t>::max();
  for (int32_t sample : _dataPool) lowest = std::min(lowest, sample);
  return lowest;
}

void AverageDataPool::Clear() {
  _dataPool.clear();
  _dataSum = 0;
}

}  // namespace Skelder
