#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/Log.h"
#include "engine/LogLimit.h"

namespace Skelder {
namespace {

TEST(LogLimit, AFrequentLineHidesNoRareOne) {
  std::vector<std::string> lines;
  const LogCapture capture([&](LogLevel, std::string_view line) { lines.emplace_back(line); });
  LogLimit limit;
  for (int i = 0; i < 3; i++) limit.Log(LogWarning, "often");
  limit.Log(LogWarning, "rare");
  EXPECT_THAT(lines, testing::ElementsAre("often", "rare (lines left out before: 2)"));
  for (int i = 0; i < 1000; i++) limit.Log(LogWarning, "by a stranger: " + std::to_string(i));
  EXPECT_EQ(lines.size(), 5);
}

}  // namespace
}  // namespace Skelder
