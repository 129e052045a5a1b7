#include <gmock/gmock.h>

#include "bots/tree/BehaviourTree.h"

namespace Skelder {
namespace {

using testing::ElementsAre;

struct BehaviourTreeTest : testing::Test {
  Node Says(int number, bool answer) {
    return [this, number, answer] { return Ran.push_back(number), answer; };
  }
  int RunsIn(const Node& node, int ticks) {
    int runs = 0;
    for (; ticks > 0; ticks--) {
      Clock.Now = Clock.Now + Ticks(1);
      runs += node();
    }
    return runs;
  }
  std::vector<int> Ran;
  Skelder::Random Random;
  TreeClock Clock{{}, Random};
};

TEST_F(BehaviourTreeTest, InnerNodesCombineTheirChildren) {
  EXPECT_TRUE(SelectorNode({Says(1, false), Says(2, true), Says(3, true)})());
  EXPECT_THAT(std::exchange(Ran, {}), ElementsAre(1, 2));
  EXPECT_FALSE(SequenceNode({Says(1, true), Says(2, false), Says(3, true)})());
  EXPECT_THAT(std::exchange(Ran, {}), ElementsAre(1, 2));
  EXPECT_TRUE(RunAllNodes({Says(1, false), Says(2, false)})());
  EXPECT_THAT(std::exchange(Ran, {}), ElementsAre(1, 2));
  EXPECT_TRUE(ConditionNode(Says(1, true), Says(2, false))());
  EXPECT_FALSE(ConditionNode(Says(3, false), Says(4, true))());
  EXPECT_THAT(std::exchange(Ran, {}), ElementsAre(1, 2, 3));
  EXPECT_FALSE(SelectorNode({})());
  EXPECT_TRUE(SequenceNode({})());
}

TEST_F(BehaviourTreeTest, CooldownsWaitFirstAndPassOnWhatTheirChildSays) {
  EXPECT_EQ(RunsIn(CooldownNode(Clock, 1, Says(1, true)), 53), 0);
  const int runs = RunsIn(CooldownNode(Clock, 1, Says(1, true)), 6000);
  EXPECT_GE(runs, 75);   // every 79 ticks with the longest period
  EXPECT_LE(runs, 111);  // every 54 ticks with the shortest period
  EXPECT_EQ(RunsIn(CooldownNode(Clock, 1, Says(1, false)), 600), 0);
}

TEST_F(BehaviourTreeTest, EachTreeHasItsOwnPeriod) {
  std::set<size_t> passes;
  for (int i = 0; i < 10; i++) {
    Ran.clear();
    BehaviourTree tree(
        Clock, 0.5f, [this] { Ran.push_back(0); }, Says(1, true));
    for (int step = 0; step < 600; step++) {
      Clock.Now = Clock.Now + Ticks(1);
      tree.Run();
    }
    passes.insert(Ran.size() / 2);
  }
  EXPECT_GE(*passes.begin(), 16u);
  EXPECT_LE(*passes.rbegin(), 25u);
  EXPECT_GT(passes.size(), 2u);
}

}  // namespace
}  // namespace Skelder
