#include <gtest/gtest.h>

#include "characters/HealthController.h"
#include "client/Client.h"
#include "client/MatchRounds.h"
#include "core/AssetBundleLibrary.h"
#include "core/GameConfig.h"
#include "engine/net/NetworkIdentity.h"
#include "engine/view/Camera.h"
#include "engine/view/RecordingView.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {
namespace {

// The game without a window.
struct MatchRoundsTest : testing::Test {
  MatchRoundsTest() : MatchRoundsTest(std::make_unique<RecordingView>()) {}
  explicit MatchRoundsTest(std::unique_ptr<RecordingView> view)
      : View(*view), Game({.FrameRate = 1000}, std::move(view)) {
    Scene& root = Game.GetWorld().CreateScene("GameScene");
    Framework::Of(Game.GetWorld()).RootScene = &root;
    auto& bundles = AssetBundleLibrary::GetInstance(Game.GetWorld());
    bundles.LoadEssentials({});
    SoundsManager::Instance(Game.GetWorld())->Setup(*bundles.BundleConfig());
  }
  // One frame after another, as fast as they come.
  bool Until(const std::function<bool()>& done) {
    for (int i = 0; i < 3000; i++) {
      View.PollInput();
      Game.GetWorld().Advance(1.0 / 60);
      Game.Stage().Render();
      if (done()) return true;
    }
    return false;
  }
  // Where the player's animal is, or none while it can't be seen.
  std::optional<Vec3> Turtle() {
    const auto* seen = View.Find("Camera", "turtle");
    return seen ? std::optional(seen->Place) : std::nullopt;
  }
  void Start() {
    Rounds.reset();
    Rounds = std::make_unique<MatchRounds>(
        Game, MatchRounds::Setup{.Player = {.Id = "player", .Character = "turtle"}});
  }
  void Begin() {
    View.Shots.clear();
    Game.Wireframe().Start(std::make_shared<LoadProgressMap>());
    Game.Wireframe().DismissLoading("connection");
    Start();
    ASSERT_TRUE(Until([&] { return Turtle() && Game.GetWorld().FindAll<LoadingView>().empty(); }));
  }

  // Gives the player a weapon for that slot and waits until it can be used.
  const GameplayView& Arm(size_t place) {
    const InventorySlotType slot = WeaponSlots[place];
    auto& inventory = *Rounds->Current()->MainPlayer.InventoryHolder.Behaviour();
    const auto& skills = GameCore::Of(Game.GetWorld()).Match.GameConfig->SkillsConfig;
    const SkillObject& weapon = skills.GetFirstSubCategorySkillObject(inventory.GetSupportedCategory(slot));
    inventory.AddSkill(*weapon.GetSkillProfile(SkillRarity::Rare));
    const auto* screen = Game.GetWorld().FindAll<GameplayView>().at(0);
    EXPECT_TRUE(Until([&] {
      return inventory.CanUseSkill(slot) && screen->Weapons[place].Joystick->IsActiveAndEnabled();
    }));
    return *screen;
  }

  RecordingView& View;
  Client Game;
  std::unique_ptr<MatchRounds> Rounds;
};

TEST_F(MatchRoundsTest, KeysAndFingersLeadTheAnimal) {
  Begin();
  EXPECT_EQ(Rounds->Current()->Referee()->InGamePlayers().size(), 20u);
  Vec3 start = *Turtle();
  View.Next.HeldKeys = {Key::Up};
  EXPECT_TRUE(Until([&] { return Turtle()->z > start.z + 1; }));
  View.Next.HeldKeys = {};
  start = *Turtle();
  View.Next.Touches = {{.Finger = 1, .Phase = TouchPhase::Began, .Position = {300, 200}}};
  Until([] { return true; });
  View.Next.Touches = {{.Finger = 1, .Phase = TouchPhase::Moved, .Position = {300, 100}}};
  EXPECT_TRUE(Until([&] { return Turtle()->z < start.z - 1; }));
}

TEST_F(MatchRoundsTest, ThreeFingersWalkShootAndUseTheSpecialAtOnce) {
  Begin();
  constexpr size_t gun = 2;
  const InventorySlotType slot = WeaponSlots[gun];
  const GameplayView& screen = Arm(gun);
  const auto& inventory = *Rounds->Current()->MainPlayer.InventoryHolder.Behaviour();
  ASSERT_TRUE(Until([&] { return inventory.CanUseSkill(InventorySlotType::Special); }));
  auto where = [&](const Component& control) {
    const Vec3 at = screen.Camera().WorldToScreen(control.Get<RectTransform>()->At({0.5f, 0.5f}));
    return Vec2{at.x, at.y};
  };
  const Vec2 weapon = where(*screen.Weapons[gun].Joystick), special = where(*screen.SpecialButton);
  auto touch = [&](int finger, TouchPhase phase, Vec2 at) {
    View.Next.Touches = {{.Finger = finger, .Phase = phase, .Position = at}};
    Until([] { return true; });
  };
  const Vec3 start = *Turtle();
  const int32_t shots = inventory.GetSkillUsedId(slot);
  touch(1, TouchPhase::Began, {300, 200});
  touch(1, TouchPhase::Moved, {300, 300});
  touch(2, TouchPhase::Began, weapon);
  touch(2, TouchPhase::Moved, weapon + Vec2{100, 0});
  EXPECT_TRUE(Until([&] { return Turtle()->z > start.z + 1; }));
  touch(3, TouchPhase::Began, special);
  touch(2, TouchPhase::Ended, weapon + Vec2{100, 0});
  EXPECT_TRUE(Until([&] { return !inventory.CanUseSkill(InventorySlotType::Special); }));
  EXPECT_TRUE(Until([&] { return inventory.GetSkillUsedId(slot) > shots; }));
  EXPECT_TRUE(screen.MoveJoystick->PointerIsDown());
}

TEST_F(MatchRoundsTest, AKeyAimsAndShootsLikeAFinger) {
  Begin();
  const auto slot = InventorySlotType::SecondWeapon;
  Arm(1);
  const auto& inventory = *Rounds->Current()->MainPlayer.InventoryHolder.Behaviour();
  auto hold = [&](Vec2 mouse) {
    View.Next.MousePosition = mouse;
    View.Next.HeldKeys = {Key::D2};
    for (int i = 0; i < 20; i++) Until([] { return true; });
    View.Next.HeldKeys = {};
    for (int i = 0; i < 60; i++) Until([] { return true; });
  };
  const int32_t before = inventory.GetSkillUsedId(slot);
  const Vec3 player = Rounds->Current()->MainPlayer.Behaviour()->GetObject().Position();
  const Vec3 at = Game.GetWorld().FindByTag("MainCamera")[0]->Get<Camera>()->WorldToScreen(player);
  hold({at.x, at.y});  // on the animal: cancelled
  EXPECT_EQ(inventory.GetSkillUsedId(slot), before);
  hold({at.x + 300, at.y});
  EXPECT_GT(inventory.GetSkillUsedId(slot), before);
}

TEST_F(MatchRoundsTest, TheArenasLakesAreSwumIn) {
  Begin();
  constexpr Vec3 heronMere{-37, 0, -124};
  for (NetworkIdentity* player : Game.GetWorld().FindAll<NetworkIdentity>())
    if (player->IsLocalPlayer()) player->GetObject().SetPosition(heronMere);
  EXPECT_TRUE(Until([&] { return Turtle()->y < -0.2f; }));
}

TEST_F(MatchRoundsTest, LeavingAndComingBackLeavesNothingBehind) {
  std::vector<size_t> left;
  for (int i = 0; i < 4; i++) {
    Begin();
    Rounds.reset();
    Game.RestartScreens();
    Until([] { return true; });
    left.push_back(Game.GetWorld().ObjectCount());
  }
  EXPECT_EQ(left.back(), left.front());
}

TEST_F(MatchRoundsTest, AMatchLeftWhileItLoadsIsGone) {
  Begin();
  const size_t scenes = Game.GetWorld().Scenes().size();
  for (int frames = 1; frames <= 20; frames++) {
    Start();
    for (int i = 0; i < frames; i++) Until([] { return true; });
  }
  Begin();
  EXPECT_EQ(Game.GetWorld().Scenes().size(), scenes);
  EXPECT_EQ(Game.GetWorld().FindAll<MatchReferee>().size(), 1u);
  EXPECT_EQ(Rounds->Current()->Referee()->InGamePlayers().size(), 20u);
}

TEST_F(MatchRoundsTest, WhoeverFallsPlaysOnInTheNextMatch) {
  Begin();
  const Ref<MatchReferee> first = Rounds->Current()->Referee();
  auto* player = Rounds->Current()->MainPlayer.Behaviour();
  player->Get<HealthController>()->TakeDamage(1'000'000, nullptr, ChangeHealthOrigin::DamageRedZone);
  const auto* screen = Game.GetWorld().FindAll<GameplayView>().at(0);
  EXPECT_TRUE(Until([&] { return screen->Result->IsActive(); }));
  EXPECT_FALSE(screen->Controls->IsActive());
  EXPECT_TRUE(Until([&] { return !first; }));
  EXPECT_TRUE(Until([&] { return Turtle().has_value(); }));
}

}  // namespace
}  // namespace Skelder
