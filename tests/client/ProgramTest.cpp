#include <filesystem>
#include <gtest/gtest.h>

#include "server/ServerProcess.h"
#include "support/NewFolder.h"
#include "view/Display.h"

namespace Skelder {
namespace {

// The desktop sends this signal when the player logs out, and a terminal when it is closed.
TEST(Program, EndsInOrderWithTheSession) {
  ASSERT_TRUE(NeedDisplay());
  const std::string folder = NewFolder("-program");
  Process game("apps/skelder/skelder", {"--size", "320x180"},
               {"DISPLAY=" + std::string(getenv("DISPLAY")), "PATH=" + std::string(getenv("PATH")),
                "XDG_DATA_HOME=" + folder, "XDG_CACHE_HOME=" + folder, "SKELDER_BACKEND=localhost",
                "ALSOFT_DRIVERS=null"});
  for (int i = 0; i < 100'000 && !game.Handles(SIGHUP); i++) usleep(1000);
  EXPECT_EQ(game.Stop(SIGHUP), 0);
  EXPECT_TRUE(std::filesystem::exists(folder + "/skelder/reminders.json"));
}

}  // namespace
}  // namespace Skelder
