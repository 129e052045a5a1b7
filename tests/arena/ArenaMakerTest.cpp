#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "../support/NewFolder.h"
#include "Paths.h"
#include "arena/ArenaMaker.h"
#include "engine/Bundle.h"
#include "engine/WholeFile.h"

namespace Skelder {
namespace {

TEST(ArenaMaker, SaysWhereAMisspeltNameIsWritten) {
  const std::string folder = NewFolder("arena");
  std::filesystem::create_directory(folder + "/arena");
  Bundle content({SKELDER_SOURCE_DIR "/content", folder});
  for (const auto& [arena, place] :
       {std::pair<std::string, std::string>{R"({ "Sites": [{ "Name": "Ring", "Group": "Rinng" }] })",
                                            "Sites[0].Group"},
        {R"({ "Regions": [{ "Scatter": [{ "Piece": "Treee" }] }] })", "Regions[0].Scatter[0].Piece"},
        {R"({ "Thickets": [{ "Look": "Redes" }] })", "Thickets[0].Look"}}) {
    WriteWholeFile(folder + "/arena/Test.json", arena);
    try {
      ArenaMaker maker(content, "Test");
      ADD_FAILURE() << arena;
    } catch (const ContentError& error) {
      EXPECT_THAT(error.what(), testing::StartsWith("arena/Test.json: " + place + ": expected "));
    }
  }
}

TEST(ArenaMaker, FindsPlacesThatCannotBeReachedOrLeft) {
  const std::string folder = NewFolder("arena");
  std::filesystem::create_directory(folder + "/arena");
  Bundle content({SKELDER_SOURCE_DIR "/content", folder});
  const auto faultsWith = [&](const std::string& more) {
    WriteWholeFile(folder + "/arena/Test.json",
                   R"({ "Coast": 60, "Regions": [{ "Name": "Meadow" }], )" + more + " }");
    return ArenaMaker(content, "Test").Faults();
  };
  const std::string walls =
      R"("Ridges": [{ "Piece": "Crag", "Line": [[20, -12], [44, -12], [44, 12], [20, 12])";
  EXPECT_THAT(
      faultsWith(walls + R"(, [20, -12]] }],
                "Markers": { "TrapAreaPoints": 1 }, "Places": { "TrapAreaPoints": [[200, 0]] })"),
      testing::AllOf(testing::HasSubstr("no way leads here"), testing::HasSubstr("nobody can leave")));
  EXPECT_THAT(faultsWith(walls + ", [20, -3]] }]"), testing::HasSubstr("a dead end"));
}

}  // namespace
}  // namespace Skelder
