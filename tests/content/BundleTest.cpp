#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Paths.h"
#include "core/AssetBundleLibrary.h"
#include "engine/Bundle.h"

namespace Skelder {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

struct BundleTest : testing::Test {
  std::filesystem::path Root = std::filesystem::path(testing::TempDir()) /
                               testing::UnitTest::GetInstance()->current_test_info()->name();
  BundleTest() { std::filesystem::remove_all(Root); }
  ~BundleTest() override { std::filesystem::remove_all(Root); }
  void Write(const std::string& path, const std::string& text) {
    std::filesystem::create_directories((Root / path).parent_path());
    std::ofstream(Root / path) << text;
  }
};

TEST_F(BundleTest, LaterSourcesLieOverEarlierOnes) {
  Write("below/skills/Bow.json", "old");
  Write("below/skills/Gun.json", "gun");
  Write("above/skills/Bow.json", "new");
  Write("above/skills/deeper/Trap.json", "trap");
  Bundle bundle({Root / "below", Root / "above"});
  EXPECT_EQ(bundle.Read("skills/Bow.json"), "new");
  EXPECT_EQ(bundle.Read("skills/Gun.json"), "gun");
  EXPECT_EQ(bundle.Read("skills/Bomb.json"), std::nullopt);
  EXPECT_EQ(bundle.Read("../above/skills/Bow.json"), std::nullopt);
  EXPECT_THAT(bundle.List("skills"), ElementsAre("Bow.json", "Gun.json"));
  // the folder without the other one
  EXPECT_EQ(Bundle({Root / "below"}).Read("skills/Bow.json"), "old");
  EXPECT_THROW(Bundle({Root / "nowhere"}), ContentError);
}

TEST_F(BundleTest, APackedFileIsReadAsItWasWhenABuildReplacesIt) {
  Write("new", "another file");
  std::filesystem::copy_file(SKELDER_BUILD_DIR "/AssetBundles/local-bundle", Root / "packed");
  Bundle bundle({Root / "packed"});
  const auto before = bundle.Read("skills/pistol.json");
  ASSERT_TRUE(before);
  std::filesystem::rename(Root / "new", Root / "packed");
  EXPECT_EQ(bundle.Read("skills/pistol.json"), before);
  EXPECT_EQ(Bundle({Root / "packed"}).Read("skills/pistol.json"), before);
}

TEST_F(BundleTest, TheLibraryServesAllRolesFromTheBundleThatTheBuildMade) {
  World world;
  AssetBundleLibrary& library = AssetBundleLibrary::GetInstance(world);
  bool completed = false;
  auto progress = library.LoadEssentials([&] { completed = true; });
  EXPECT_EQ(progress->LoadName(), "essentials");
  EXPECT_EQ(progress->LoadProgress(), 1);
  EXPECT_FALSE(completed);
  world.Advance(0.02);
  EXPECT_TRUE(completed);
  EXPECT_EQ(library.BundleViews(), library.BundleConfig());
  EXPECT_EQ(library.BundleViews(), library.BundleGameplay());
  EXPECT_FALSE(library.BundleConfig()->LoadAsset("NoSuchConfiguration"));
  EXPECT_THAT(library.BundleConfig()->Content().List("game-config"), Contains("development.pb"));
  EXPECT_EQ(AssetBundleLibrary::GetAssetBundleFromName("no-such-bundle"), nullptr);
}

TEST(LoadProgress, TheBarrierRunsItsCompletionsWhenAllTasksAreDone) {
  InitializationProgress start;
  int completed = 0;
  start.TaskBarrier.AddTask("asset_bundles");
  start.TaskBarrier.AddTask("connection");
  start.TaskBarrier.AddCompletion([&] { completed++; });
  start.TaskBarrier.TaskDone("asset_bundles");
  start.TaskBarrier.TaskDone("unknown");
  EXPECT_EQ(completed, 0);
  start.TaskBarrier.TaskDone("connection");
  start.TaskBarrier.TaskDone("connection");
  EXPECT_EQ(completed, 1) << "the start-up's completions run once";

  EXPECT_EQ(start.ProgressMap->LoadProgress(), 0);
  start.ProgressMap->AddLoadProgress(std::make_shared<ZeroLoadProgress>("scene"));
  start.ProgressMap->AddLoadProgress(std::make_shared<CompletedLoadProgress>("essentials"));
  EXPECT_EQ(start.ProgressMap->LoadProgress(), 0.5f);
  start.ProgressMap->AddLoadProgress(std::make_shared<CompletedLoadProgress>("scene"));
  EXPECT_EQ(start.ProgressMap->LoadProgress(), 1);
}

}  // namespace
}  // namespace Skelder
