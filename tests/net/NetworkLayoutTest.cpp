#include <gtest/gtest.h>

#include "net/NetworkLayout.h"

namespace Skelder {
namespace {

TEST(NetworkLayout, TellsByNameWhereTwoSidesDiffer) {
  const NetworkLayout here{{"Health#1", "Movement#2", "Trap#3"}, {{"Player", {0, 1}}, {"Snare", {2}}}};
  EXPECT_EQ(Difference(here, here), "");
  struct Case {
    NetworkLayout There;
    std::string Text;
  };
  const std::vector<std::string>& components = here.Components;
  for (const Case& c : {
           Case{{components, {{"Player", {0, 1, 2}}, {"Snare", {2}}}},
                "Player: component 3 is missing here and Trap on the other side"},
           Case{{components, {{"Player", {0}}, {"Snare", {2}}}},
                "Player: component 2 is Movement here and missing on the other side"},
           Case{{components, {{"Player", {1, 0}}, {"Snare", {2}}}},
                "Player: component 1 is Health here and Movement on the other side"},
           Case{{{"Health#1", "Movement#9", "Trap#3"}, here.Kinds},
                "Player: component 2, Movement, has other values or calls on the other side"},
           Case{{components, {{"Player", {0, 1}}, {"Crate", {2}}}},
                "Snare: missing on the other side; Crate: missing here"},
       }) {
    EXPECT_EQ(Difference(here, c.There), c.Text);
    EXPECT_NE(here.Number(), c.There.Number()) << c.Text;
  }
  EXPECT_THROW(Difference(here, {components, {{"Player", {3}}}}), WireError);
  EXPECT_THROW(Difference(here, {{"a\nline"}, {}}), WireError);
}

}  // namespace
}  // namespace Skelder
