#pragma once

#include <algorithm>
#include <cstdint>
#include <numeric>
#include <vector>

#include "engine/Numbers.h"
#include "engine/Random.h"

// Random picks. `random` is the world's simulation source for what the match decides, its effects source for
// what is only seen.
namespace Skelder::CollectionExtensions {

// -1 for an empty list.
inline int32_t RandomIndex(Random& random, size_t count) {
  return count == 0 ? -1 : random.Range(0, static_cast<int32_t>(count));
}

// T{} for an empty list.
template <class T>
T RandomOf(Random& random, const std::vector<T>& list) {
  return list.empty() ? T{} : list[static_cast<size_t>(RandomIndex(random, list.size()))];
}

// Up to `quantity` different elements, in random order.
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

// An index drawn in proportion to its weight. Without any weight it is the first, without elements -1.
// `weights` holds at least `count` entries.
int32_t RandomWithWeightIndex(Random& random, size_t count, const std::vector<int32_t>& weights);

template <class T>
T RandomWithWeight(Random& random, const std::vector<T>& list, const std::vector<int32_t>& weights) {
  return list.empty() ? T{} : list[static_cast<size_t>(RandomWithWeightIndex(random, list.size(), weights))];
}

// How often each index came up in so many draws.
std::vector<int32_t> RandomWithWeight(Random& random, size_t count, const std::vector<int32_t>& weights,
                                      int32_t elements);

// Each index gets the whole part of its share for certain; only the rest is drawn.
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
// The same order on every machine for the same seed: the server and its clients shuffle alike.
template <class T>
void Shuffle(std::vector<T>& list, int32_t seed) {
  Random random(static_cast<uint64_t>(seed));
  Shuffle(list, random);
}

}  // namespace Skelder::CollectionExtensions
