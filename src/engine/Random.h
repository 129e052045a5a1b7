#pragma once

#include <cstdint>

namespace Skelder {

// Random numbers. The same seed gives the same numbers on all machines. A world has two sources, one for the
// simulation and one for effects. Effects must never use the first one.
class Random {
public:
  explicit Random(uint64_t seed = 1);

  uint32_t Next();
  // Returns a number from 0 to 2147483647, as the shuffles with a seed need it.
  int32_t NextNonNegative() { return static_cast<int32_t>(Next() >> 1); }
  // Returns a number from `from` up to `to` - 1, or `from` if there is none.
  int32_t Range(int32_t from, int32_t to);
  // Returns a number from `from` to `to`, both included.
  float Range(float from, float to);
  float Value() { return Range(0.f, 1.f); }

private:
  uint64_t _state;
};

}  // namespace Skelder
