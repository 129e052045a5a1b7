#include <gtest/gtest.h>

#include "metagame/PlayerName.h"

namespace Skelder {
namespace {

TEST(PlayerName, OthersCanReadIt) {
  const std::pair<const char*, bool> names[] = {{"Ann", true},
                                                {"Jo\u00E3o", true},
                                                {"\U0001F98A\U0001F98A", true},
                                                {"A\u3000B", true},
                                                {"Al", false},
                                                {" Al ", false},
                                                {"\u3000Al\u200B ", false},
                                                {" ABCDEFGHIJKLMNOPQRST ", true},
                                                {"   ", false},
                                                {"\u200B\u200B\u200B", false},
                                                {"\u3164 \u3000\u2009", false},
                                                {"A\nB", false},
                                                {"Ann\u202EnnA", false},
                                                {"\u2067Ann", false},
                                                {"Ann\u202B", false},
                                                {"Ann\u202D", false},
                                                {"ABCDEFGHIJKLMNOPQRST", true},
                                                {"ABCDEFGHIJKLMNOPQRSTU", false}};
  for (const auto& [name, isGood] : names) EXPECT_EQ(IsPlayerName(name), isGood) << '"' << name << '"';
}

}  // namespace
}  // namespace Skelder
