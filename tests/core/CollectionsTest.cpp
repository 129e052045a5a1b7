#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/ActionScheduler.h"
#include "core/CollectionExtensions.h"
#include "core/DataPools.h"
#include "core/FastList.h"
#include "core/MathExtensions.h"

namespace Skelder {
namespace {

using namespace CollectionExtensions;
using testing::ElementsAre;

std::vector<int> Items(const FastList<int>& list) {
  std::vector<int> items;
  for (size_t i = 0; i < list.Count(); i++) items.push_back(list[i]);
  return items;
}

TEST(FastListTest, RemovesInPlaceAndPostponesChangesWhileLocked) {
  FastList<int> list;
  for (int item : {1, 2, 3, 2}) list.Add(item);
  list.Remove(1);
  EXPECT_THAT(Items(list), ElementsAre(3, 2));
  list.Lock();
  list.Add(9), list.Remove(9), list.Remove(3), list.Add(3);
  EXPECT_THAT(Items(list), ElementsAre(3, 2));
  list.Unlock();
  EXPECT_THAT(Items(list), ElementsAre(2, 3));
}

TEST(DataPoolTest, WindowsForgetAndRoundToEven) {
  MaxDataPool top(80);
  for (int i = 0; i < 100; i++) top.Add(i);
  EXPECT_EQ(top.GetTop(0.01f), 98);
  for (int i = 0; i < 80; i++) top.Add(5);
  EXPECT_EQ(top.GetTop(0.01f), 5) << "after a bad moment, players would see the others late until the end";
  AverageDataPool average(2);
  average.Add(100), average.Add(2), average.Add(3);
  EXPECT_EQ(average.GetAverage(), 2);
  EXPECT_EQ(average.GetMaxValue(), 3);
  average.Clear(), average.Add(7);
  EXPECT_EQ(average.GetAverage(), 7) << "a later report would contain what was in the earlier ones";
}

TEST(WeightedPicks, FollowTheWeightsAndHaveAnAnswerWithoutThem) {
  Random random(5);
  std::vector<int32_t> counts = RandomWithWeight(random, 3, {1, 0, 3}, 4000);
  EXPECT_NEAR(counts[0], 1000, 150);
  EXPECT_EQ(counts[1], 0);
  EXPECT_EQ(RandomWithWeightIndex(random, 3, {0, 0, 0}), 0);
  EXPECT_EQ(RandomWithWeightIndex(random, 0, {}), -1);
  for (int i = 0; i < 50; i++) {
    auto sure = RandomWithWeightThatGuaranteesQuantity(random, 3, {50, 30, 20}, 7);
    EXPECT_EQ(sure[0] + sure[1] + sure[2], 7);
    EXPECT_TRUE(sure[0] >= 3 && sure[1] >= 2 && sure[2] >= 1);
  }
  EXPECT_EQ(RandomOf(random, std::vector<int>{1, 2, 3}, 5).size(), 3u);
}

TEST(ShuffleTest, IsTheSameOnEveryMachine) {
  std::vector<int> list{0, 1, 2, 3, 4, 5, 6, 7};
  Shuffle(list, 7);
  EXPECT_THAT(list, ElementsAre(5, 4, 0, 6, 3, 1, 7, 2))
      << "clients of an earlier version show the safe circle elsewhere than their server has it";
}

TEST(ActionSchedulerTest, RunsAfterItsDelayAndThenEachPeriod) {
  std::vector<int> calls;
  int call = 0;
  ActionScheduler scheduler(
      3, [&] { calls.push_back(call); }, 2);
  for (call = 1; call <= 9; call++) scheduler.Step();
  EXPECT_THAT(calls, ElementsAre(3, 6, 9));
}

TEST(UtilsTest, Ordinals) {
  const std::pair<int, std::string> cases[] = {{0, "0th"},     {1, "1st"},     {12, "12th"}, {22, "22nd"},
                                               {103, "103rd"}, {111, "111th"}, {-1, "-1th"}};
  for (const auto& [number, text] : cases) EXPECT_EQ(Utils::ConvertToOrdinaryString(number), text);
}

}  // namespace
}  // namespace Skelder
