#pragma once

#include <deque>
#include <numeric>

namespace Skelder {

// Remembers the last movements of a finger. Their average is the speed with which something continues to
// turn.
class CharSelectorDragQueue {
public:
  explicit CharSelectorDragQueue(size_t maxSize) : _maxSize(maxSize) {}
  void Add(float value) {
    if (_dragQueue.size() >= _maxSize) _dragQueue.pop_front();
    _dragQueue.push_back(value);
  }
  float GetAverageAndClear() {
    if (_dragQueue.empty()) return 0;
    const float average =
        std::accumulate(_dragQueue.begin(), _dragQueue.end(), 0.f) / static_cast<float>(_dragQueue.size());
    _dragQueue.clear();
    return average;
  }

private:
  size_t _maxSize;
  std::deque<float> _dragQueue;
};

}  // namespace Skelder
