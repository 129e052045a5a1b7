#include "engine/Random.h"

namespace Skelder {

Random::Random(uint64_t seed) : _state(seed) {}

uint32_t Random::Next() {
  // This is SplitMix64, which works with any seed.
  uint64_t z = (_state += 0x9E3779B97F4A7C15ull);
  z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9ull;
  z = (z ^ (z >> 27)) * 0x94D049BB133111EBull;
  return static_cast<uint32_t>((z ^ (z >> 31)) >> 32);
}

int32_t Random::Range(int32_t from, int32_t to) {
  if (to <= from) return from;
  uint64_t width = static_cast<uint64_t>(static_cast<int64_t>(to) - from);
  return static_cast<int32_t>(from + static_cast<int64_t>((Next() * width) >> 32));
}

float Random::Range(float from, float to) {
  // Use 24 bits, so that both ends can be reached and all steps are exact.
  float t = static_cast<float>(Next() >> 8) / 16777215.f;
  return from + (to - from) * t;
}

}  // namespace Skelder
