#pragma once

#include <algorithm>
#include <cstdint>
#include <numeric>
#include <vector>

#include "engine/Numbers.h"
#include "engine/Random.h"

// Random choices. For decisions of the match, `random` must be the world's Simulation source; for mere
// effects, its Effects source.
namespace Skelder::CollectionExtensions {

// Returns -1 for an empty list.
inline int32_t RandomIndex(Random& random, size_t count) {
  return count == 0 ? -1 : random.Range(0, static_cast<int32_t>(count));
}

// Returns T{} for an empty list.
template <class T>
T RandomOf(Random& random, const std::vector<T>& list) {
  return list.empty() ? T{} : list[static_cast<size_t>(RandomIndex(random, list.size()))];
}

// Returns up to `quantity` different elements in random order.
template <class T>
std::vector<T> RandomOf(Random& random, std::vector<T> list, int32_t quantity) {
  std::vector<T> picked;
  for (; quantity > 0 && !list.empty(); quantity--) {
    auto place = list.begin() + RandomIndex(random, list.size());
    picked.push_back(std::move(*place));
    list.erase(place);
  }
  return picked;
}

// Returns a random index; each is as likely as its weight says. Returns 0 if all weights are 0, and -1 if
// there are no elements. `weights` must have at least `count` entries.
int32_t RandomWithWeightIndex(Random& random, size_t count, const std::vector<int32_t>& weights);

template <class T>
T RandomWithWeight(Random& random, const std::vector<T>& list, const std::vector<int32_t>& weights) {
  return list.empty() ? T{} : list[static_cast<size_t>(RandomWithWeightIndex(random, list.size(), weights))];
}

// Draws several times and returns how often each index was drawn.
std::vector<int32_t> RandomWithWeight(Random& random, size_t count, const std::vector<int32_t>& weights,
                                      int32_t elements);

// Each index gets the whole part of its share for certain. Only the rest is drawn at random.
std::vector<int32_t> RandomWithWeightThatGuaranteesQuantity(Random& random, size_t count,
                                                            const std::vector<int32_t>& weights,
                                                            int32_t elements);

template <class T>
void Shuffle(std::vector<T>& list, Random& random) {
  auto count = static_cast<int32_t>(list.size());
  for (int32_t swaps = 3 * count; swaps > 0; swaps--) {
    int32_t i = random.NextNonNegative() % count;
    int32_t j = random.NextNonNegative() % count;
    std::swap(list[static_cast<size_t>(i)], list[static_cast<size_t>(j)]);
  }
}
// The same seed gives the same order on all machines, so the server and its clients shuffle in the same way.
template <class T>
void Shuffle(std::vector<T>& list, int32_t seed) {
  Random random(static_cast<uint64_t>(seed));
  Shuffle(list, random);
}

}  // namespace Skelder::CollectionExtensions
