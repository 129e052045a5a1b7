#pragma once

#include <cstdint>

namespace Skelder {

// A random source whose sequence is the same on every machine for the same seed. A world has two: one for the
// simulation, one for effects, which may never touch the first.
class Random {
public:
  explicit Random(uint64_t seed = 1);

  uint32_t Next();
  // The next number as the seeded shuffles draw it: 0 to 2147483647.
  int32_t NextNonNegative() { return static_cast<int32_t>(Next() >> 1); }
  // Uniform in [from, to); `from` when the range is empty.
  int32_t Range(int32_t from, int32_t to);
  // Uniform in [from, to], both ends included.
  float Range(float from, float to);
  float Value() { return Range(0.f, 1.f); }

private:
  uint64_t _state;
};

}  // namespace Skelder
