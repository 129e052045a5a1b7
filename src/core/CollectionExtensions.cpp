/*
 * Draws indexes by weight. RandomWithWeight repeats the single draw, and the guaranteeing variant
 * shares out whole parts before it leaves the rest to RandomWithWeight.
 */
#include "core/CollectionExtensions.h"

namespace Skelder::CollectionExtensions {

namespace {
int64_t WeightOf(const std::vector<int32_t>& weights, size_t index) {
  // A negative weight counts as 0, so the running sum never falls.
  return std::max<int64_t>(weights[index], 0);
}
int64_t Total(size_t count, const std::vector<int32_t>& weights) {
  int64_t total = 0;
  for (size_t i = 0; i < count; i++) total += WeightOf(weights, i);
  return total;
}
}  // namespace

int32_t RandomWithWeightIndex(Random& random, size_t count, const std::vector<int32_t>& weights) {
  if (count == 0) return -1;
  int64_t total = Total(count, weights);
  // Like the return above, this one leaves the state of `random` unchanged.
  if (total == 0) return 0;
  int64_t drawn = random.Range(0, ClampTo<int32_t>(total));
  size_t index = 0;
  // With weights 2, 0 and 3, a draw of 0 or 1 gives index 0, and 2 to 4 give index 2; the weight 0
  // is passed over.
  for (int64_t sum = WeightOf(weights, 0); sum <= drawn && index + 1 < count;)
    sum += WeightOf(weights, ++index);
  return static_cast<int32_t>(index);
}

std::vector<int32_t> RandomWithWeight(Random& random, size_t count, const std::vector<int32_t>& weights,
                                      int32_t elements) {
  std::vector<int32_t> counts(count);
  // The test of `count` keeps the index -1 out of the array access.
  for (; count > 0 && elements > 0; elements--)
    counts[static_cast<size_t>(RandomWithWeightIndex(random, count, weights))]++;
  return counts;
}

std::vector<int32_t> RandomWithWeightThatGuaranteesQuantity(Random& random, size_t count,
                                                            const std::vector<int32_t>& weights,
                                                            int32_t elements) {
  auto total = static_cast<float>(Total(count, weights));
  std::vector<int32_t> counts(count);
  int32_t rest = elements;
  for (size_t i = 0; i < count && total > 0; i++) {
    // With weights 1 and 2 and ten elements, the shares 3.3 and 6.7 become 3 and 6, and one
    // element is left to draw.
    counts[i] = Truncate(static_cast<float>(WeightOf(weights, i)) / total * static_cast<float>(elements));
    rest -= counts[i];
  }
  // If all weights are 0, `rest` is still the full number, and index 0 gets everything.
  std::vector<int32_t> drawn = RandomWithWeight(random, count, weights, rest);
  for (size_t i = 0; i < count; i++) counts[i] += drawn[i];
  return counts;
}

}  // namespace Skelder::CollectionExtensions
