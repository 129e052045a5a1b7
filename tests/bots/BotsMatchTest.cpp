#include <gmock/gmock.h>
#include <set>

#include "bots/brains/KangarooChildBotController.h"
#include "bots/setup/BotsMatch.h"
#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "characters/PlayerObject.h"
#include "match/PhysicsHelper.h"
#include "net/ServerSpawnController.h"
#include "skills/drops/DroppableController.h"
#include "skills/inventory/GameInventoryController.h"
#include "skills/projectiles/ProjectileController.h"

namespace Skelder {
namespace {

const PlayerProfile& ProfileOf(const SceneObject& player) {
  return player.Get<PlayerController>()->PlayerProfile();
}

struct BotsMatchTest : testing::Test {
  void Start(GameMode mode = GameMode::Solo) {
    Match = std::make_unique<BotsMatch>(Content, BotsMatch::Setup{mode, 5, 1000});
    while (Match->Referee().State() == MatchState::Lobby) Match->Step();
  }
  void Seconds(int seconds) {
    for (int i = 0; i < seconds * 60; i++) Match->Step();
  }
  std::vector<std::string> Errors;
  LogCapture Capture{[this](LogLevel level, std::string_view text) {
    if (level == LogLevel::Error) Errors.emplace_back(text);
  }};
  std::shared_ptr<IContent> Content = AssetBundleLibrary::OpenLocalBundle();
  std::unique_ptr<BotsMatch> Match;
};

TEST_F(BotsMatchTest, BotsFillTheLobbyAndPlayToTheEnd) {
  Start();
  std::set<std::string> teams;
  for (const auto& bot : Match->Referee().InGamePlayers()) teams.insert(ProfileOf(*bot).TeamId);
  EXPECT_EQ(teams.size(), 20u);

  // People get five seconds to look around.
  for (int i = 0; i < 300; i++) {
    Match->Step();
    ASSERT_EQ(Match->GetWorld().FindFirst<ProjectileController>(), nullptr);
  }
  Seconds(90);
  int armed = 0;
  for (const auto& bot : Match->Referee().InGamePlayers())
    armed += bot && bot->Get<GameInventoryController>()->GetWeaponsCount() > 0;
  EXPECT_GT(armed, 5);
  for (int i = 0; i < 600 && Match->Referee().State() == MatchState::Running; i++) Seconds(1);
  EXPECT_EQ(Match->Referee().State(), MatchState::Finish);
  EXPECT_EQ(Match->GetWorld().FindFirst<PlayerBotController>(), nullptr);
  EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BotsMatchTest, GuardsStandArmedAndSpareEachOther) {
  Start();
  std::map<const SceneObject*, Vec3> places;
  for (const auto& guard : Match->Referee().InGameGuards()) {
    EXPECT_EQ(guard->Get<GameInventoryController>()->GetWeaponsCount(), 1);
    places[guard.Get()] = guard->Position();
    guard->Get<HealthController>()->OnTookDamage.ConnectForever([](int32_t) {});
  }
  EXPECT_GE(places.size(), 10u);
  Seconds(10);
  for (const auto& guard : Match->Referee().InGameGuards())
    EXPECT_LT(Distance(guard->Position(), places[guard.Get()]), 5);  // pushed at most
}

struct Mother final : Component, IKangarooMother {
  float ChildRadius() const override { return 30; }
  void HideChild(InventorySlotType slot, const SkillProfile*) override { Got.push_back(slot); }
  void HideChildWithoutAddingMotherWeapon() override { Losses++; }
  std::vector<InventorySlotType> Got;
  int Losses = 0;
};

TEST_F(BotsMatchTest, TheKangaroosChildFetchesThingsAndIsLostWhenItDies) {
  Start();
  World& world = Match->GetWorld();
  SceneObject& kangaroo = *Match->Referee().InGameGuards().front();
  auto& mother = kangaroo.Add<Mother>();
  const GameConfig& config = *GameCore::Of(world).Match.GameConfig;
  SceneObject& child =
      CreatePlayerObject(world, *config.CharactersConfig.GetCharacterByKey("kangaroochild"),
                         PhysicsHelper::GetRandomPointInPlane(world, kangaroo.Position(), 4));
  child.Get<PlayerController>()->Setup({"", "child", "kangaroochild", ProfileOf(kangaroo).TeamId, 0, 0, 0},
                                       true);
  auto& brain = child.Add<KangarooChildBotController>();
  ServerSpawnController::Of(world).SpawnObject(child);
  child.Get<HealthController>()->SetInvincible(true);
  brain.SetupKangarooMother(kangaroo);
  EXPECT_TRUE(brain.IsIdle());

  const auto& spear = config.SkillsConfig.GetFirstSubCategorySkillObject(SkillCategory::Spear);
  SceneObject& item = SpawnDroppable(world, *spear.GetSkillProfile(SkillRarity::Rare),
                                     PhysicsHelper::GetRandomPointInPlane(world, kangaroo.Position(), 6));
  brain.SetupTargetDroppable(*item.Get<DroppableController>());
  EXPECT_FALSE(brain.IsIdle());
  Seconds(20);
  EXPECT_EQ(mother.Got, std::vector{InventorySlotType::FirstWeapon});

  Ref<SceneObject> lost = &child;
  child.Get<HealthController>()->SetInvincible(false);
  child.Get<HealthController>()->TakeDamage(10000, nullptr, ChangeHealthOrigin::Unknown);
  Seconds(1);
  EXPECT_FALSE(lost);
  EXPECT_EQ(mother.Losses, 1);
  EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BotsMatchTest, TheSameSetupGivesTheSameMatch) {
  auto placesAfterAMinute = [&] {
    Start(GameMode::Duo);
    Seconds(60);
    std::vector<Vec3> places;
    for (const auto& bot : Match->Referee().InGamePlayers()) places.push_back(bot->Position());
    return places;
  };
  EXPECT_EQ(placesAfterAMinute(), placesAfterAMinute());
}

}  // namespace
}  // namespace Skelder
