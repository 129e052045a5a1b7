#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <unistd.h>

#include "engine/StartProgram.h"

namespace Skelder {
namespace {

// The shell that started the game may have handed it a lock, which everybody waits for when the game has
// ended.
TEST(StartProgram, TheProgramHoldsNoLockOfTheGame) {
  const std::string path = testing::TempDir() + "started-" + std::to_string(getpid());
  const int inherited = open(path.c_str(), O_RDWR | O_CREAT, 0600);
  ASSERT_EQ(flock(inherited, LOCK_EX), 0);
  EXPECT_TRUE(StartProgram({"sleep", "3"}));
  close(inherited);
  const int next = open(path.c_str(), O_RDWR);
  EXPECT_EQ(flock(next, LOCK_EX | LOCK_NB), 0);
  close(next);
  unlink(path.c_str());
  EXPECT_FALSE(StartProgram({"skelder-no-such-program"}));
}

TEST(RunProgram, TellsHowTheProgramHasEnded) {
  EXPECT_EQ(RunProgram({"sh", "-c", "exit 3"}), 3);
  EXPECT_EQ(RunProgram({"sh", "-c", "kill $$"}), -1);
  EXPECT_EQ(RunProgram({"skelder-no-such-program"}), std::nullopt);
}

}  // namespace
}  // namespace Skelder
