#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/AssetBundleLibrary.h"
#include "core/Layers.h"
#include "input/GameInput.h"
#include "match/MatchComponents.h"
#include "net/NetworkLayout.h"
#include "support/NewFolder.h"

namespace Skelder {
namespace {

NetworkLayout LayoutOfMatch() {
  World world({.Layers = GameLayers(), .IsClient = false});
  auto content = AssetBundleLibrary::OpenLocalBundle();
  ComponentRegistry registry;
  RegisterMatchComponents(registry);
  world.AddService<TemplateLibrary>(world, *content, registry);
  return NetworkLayout::Of(world);
}
uint32_t NumberOfMatch() {
  return LayoutOfMatch().Number();
}

// A game of the last release would show other rocks than the server has, or a zone where it doesn't hurt. But
// nobody has to update because an animal heals faster.
TEST(MatchLayout, ChangesOnlyWithWhatClientsCalculateThemselves) {
  const auto content = AssetBundleLibrary::OpenLocalBundle();
  const uint32_t packed = NumberOfMatch();
  const NetworkLayout again = LayoutOfMatch();
  EXPECT_EQ(again.Number(), packed);
  for (const char* format : {"GameInput#", "Messages#", "GameInputController#"})
    EXPECT_THAT(again.Components, testing::Contains(testing::StartsWith(format)));
  struct Case {
    std::string File, Before;  // gets one more digit behind it
    bool Counts;
  };
  for (const Case& c : {
           Case{"scenes/Arena3Scene.json", "\"Points\":[[", true},
           Case{"scenes/BiomeArena3Scene.bytes", "", true},
           Case{"objects/RedZonePoints.json", "\"Position\":[", true},
           Case{"objects/arena/Boulder.json", "\"Radius\": ", true},
           Case{"objects/DestructibleBoxController.json", "\"Size\": [", true},
           Case{"objects/Player.json", "\"Damping\": ", true},
           Case{"zones/duo.json", "\"TotalDurationSeconds\": ", true},
           Case{"zones/standard.json", "\"EndDamage\": ", false},
           Case{"zones/slow.json", "\"TotalDurationSeconds\": ", false},
           Case{"objects/characters/panda.json", "\"HealAmount\": ", false},
           Case{"characters/panda.json", "\"Damage\": ", false},
       }) {
    const std::string folder = NewFolder("changed"), file = folder + "/" + c.File;
    std::string text = content->Need(c.File);
    ASSERT_NE(text.find(c.Before), text.npos) << c.File;
    std::filesystem::create_directories(std::filesystem::path(file).parent_path());
    std::ofstream(file) << text.insert(text.find(c.Before) + c.Before.size(), "1");
    setenv("SKELDER_CONTENT", folder.c_str(), 1);
    EXPECT_EQ(NumberOfMatch() != packed, c.Counts) << c.File << ": " << c.Before;
    unsetenv("SKELDER_CONTENT");
  }
}

// Otherwise, a new sticker would throw the players of the last release out of the match.
TEST(MatchLayout, ContainsTheFieldsOfInputs) {
  EXPECT_THAT(GameInput::WireForms(), testing::HasSubstr("Friends3"));
}

}  // namespace
}  // namespace Skelder
