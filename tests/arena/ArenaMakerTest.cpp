#include <set>

#include "../support/NewFolder.h"
#include "ArenaFixture.h"
#include "Paths.h"
#include "arena/ArenaMaker.h"
#include "engine/Bundle.h"
#include "engine/WholeFile.h"
#include "match/MatchComponents.h"
#include "skills/drops/InitialWeaponDrops.h"
#include "skills/drops/SkillGameDrop.h"

namespace Skelder {
namespace {

TEST(ArenaMaker, SaysWhereAMistakeIsWritten) {
  const std::string folder = NewFolder("arena");
  std::filesystem::create_directory(folder + "/arena");
  Bundle content({SKELDER_SOURCE_DIR "/content", folder});
  for (
      const auto& [arena, place] :
      {std::pair<std::string, std::string>{R"({ "Sites": [{ "Name": "Ring", "Group": "Rinng" }] })",
                                           "Sites[0].Group"},
       {R"({ "Regions": [{ "Scatter": [{ "Piece": "Treee" }] }] })", "Regions[0].Scatter[0].Piece"},
       {R"({ "Thickets": [{ "Look": "Redes" }] })", "Thickets[0].Look"},
       {R"({ "WeaponsDistribution": { "Melee": 1 } })", "WeaponsDistribution"},
       {R"({ "Regions": [{ "Ground": "Ice" }] })", "Regions[0].Ground"},
       {R"({ "Regions": [{ "BushEvery": 0 }] })", "Regions[0].BushEvery"},
       {"{}", "Regions"},
       {R"({ "Regions": [{ "Name": "Meadow", "Drops": { "RaritiesForceQuantity": { "Unique": 1 } } }] })",
        "Drops of Meadow"},
       {R"({ "Sites": [{ "Name": "Camp", "Weapons": 1, "UniqueDrop": { "IncludeDrop": [{ "Category": "Potion" }] } }] })",
        "UniqueDrop of Camp"}}) {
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

struct ArenaMakerTest : ArenaFixture {};

TEST_F(ArenaMakerTest, TheDescriptionDecidesWhatLiesWhere) {
  const std::string folder = NewFolder("arena");
  std::filesystem::create_directory(folder + "/arena");
  std::filesystem::create_directory(folder + "/objects");
  Bundle content({SKELDER_SOURCE_DIR "/content", folder});
  WriteWholeFile(folder + "/arena/Test.json", R"({
    "Coast": 60, "WeaponsDistribution": { "Gun": 1 }, "RaritiesDistribution": { "Rare": 1 },
    "Regions": [{ "Name": "Meadow", "Scatter": [{ "Piece": "Tree", "Every": 100 }], "Weapons": 3, "Drops": {
      "WeaponsForceQuantity": { "Bow": 1 }, "WeaponsDistribution": { "Gun": 0, "Bomb": 1 },
      "RaritiesForceQuantity": { "Epic": 3 } } }],
    "Sites": [{ "Name": "Camp", "Group": "Boulders", "Weapons": 1, "UniqueDrop": {
      "IncludeDrop": [{ "Category": "Spear" }], "RaritiesDistribution": { "Legendary": 1 } } }],
    "Markers": { "DroppablePoints": 1, "UniqueDroppablePoints": 1, "DestructiblePoints": 1 },
    "Places": { "DestructiblePoints": [{ "At": [9, -8], "Turn": 90 }] } })");
  for (const auto& [path, text] : ArenaMaker(content, "Test").Files())
    if (path.starts_with("objects/")) WriteWholeFile(folder + "/" + path, text);
  ComponentRegistry registry;
  RegisterMatchComponents(registry);
  auto& templates = TheWorld.AddService<TemplateLibrary>(TheWorld, content, registry);

  std::multiset<std::pair<SkillCategory, SkillRarity>> drops;
  for (const WeaponDrop& drop :
       templates.Create("DroppablePoints").Get<InitialWeaponDropsController>()->Roll())
    drops.emplace(drop.Category, drop.Rarity);
  using enum SkillCategory;
  using SkillRarity::Epic, SkillRarity::Legendary;
  EXPECT_EQ(drops.count({Bow, Epic}), 1u);
  EXPECT_EQ(drops.count({Bomb, Epic}), 2u);
  EXPECT_EQ(drops.size(), 4u) << "and one at the camp";

  const auto skills = content.Load<SkillsConfigObject>("config/SkillsConfigData.json").SkillObjects;
  const auto* camp = templates.Create("UniqueDroppablePoints").Children()[0]->Get<SkillGameDrop>();
  const auto unique = camp->GetRandomSkill({{Gun, 1}}, skills);
  ASSERT_TRUE(unique);
  EXPECT_EQ(unique->Category(), Spear);
  EXPECT_EQ(unique->Rarity(), Legendary);

  const SceneObject& crate = *templates.Create("DestructiblePoints").Children()[0];
  EXPECT_LT(Distance(crate.Position(), {9, 0, -8}), 0.01f);
  EXPECT_LT(Distance(crate.Forward(), {1, 0, 0}), 0.01f);
}

}  // namespace
}  // namespace Skelder
