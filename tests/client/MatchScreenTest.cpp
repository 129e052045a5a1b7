#include <gmock/gmock.h>

#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "client/MatchRounds.h"
#include "core/AnyCharacter.h"
#include "screens/winner/GameplayWinnerView.h"
#include "ui/GenericPopup.h"
#include "ui/LocalizedText.h"

// What a player reads on the screen of a match.
namespace Skelder {
namespace {

using Slot = InventorySlotType;

SceneObject& PartOf(const Component& widget, std::string_view name) {
  Ref<SceneObject> part;
  Elements(widget.GetObject()).Find(name, part);
  return *part;
}

struct MatchScreenTest : MatchRoundsTest {
  const GameSkillsConfig& Skills() { return GameCore::Of(Game.GetWorld()).Match.GameConfig->SkillsConfig; }
  const GameplayView& Screen() { return *Game.GetWorld().FindFirst<GameplayView>(); }
  std::string PictureOf(const SkillProfile* skill) {
    if (!skill) return "";
    return Skills().GetSkillObject(skill->Category(), skill->SubCategory()).GetSpriteRarity(skill->Rarity());
  }
  // Gives a player an item that isn't a weapon.
  void Add(GameInventoryController& inventory, SkillCategory category, SkillSubCategory kind) {
    inventory.AddSkill(*Skills().GetSkillObject(category, kind).GetSkillProfile(SkillRarity::None));
  }
};

TEST_F(MatchScreenTest, EachButtonShowsWhatItUsesAndWhenItIsReady) {
  Begin();
  GoWhereThereIsRoom();
  auto& inventory = *Match()->MainPlayer.InventoryHolder.Behaviour();
  const GameplayView& screen = Screen();
  const auto expectTruth = [&](const std::string& when) {
    for (const Slot slot : {Slot::FirstWeapon, Slot::SecondWeapon, Slot::ThirdWeapon, Slot::Special,
                            Slot::FirstPotion, Slot::FirstConsumable, Slot::SecondConsumable}) {
      SCOPED_TRACE(std::string(NameOf(slot)) + " " + when);
      const Image& picture = *PartOf(*screen.ButtonOf(slot), "Picture").Get<Image>();
      const bool isHeld = inventory.HasSkillInSlot(slot);
      EXPECT_EQ(picture.Color.a == 1, isHeld);
      if (isHeld) {
        EXPECT_EQ(picture.Sprite, PictureOf(inventory.GetSkillInSlot(slot)));
        EXPECT_TRUE(picture.GetObject().IsActive());
      }
    }
  };
  expectTruth("at the start");
  for (const size_t place : {0, 1, 2}) Arm(place);
  for (int i = 0; i < 2; i++) Add(inventory, SkillCategory::Potion, SkillSubCategory::Heal);
  Add(inventory, SkillCategory::Consumable, SkillSubCategory::Trap);
  Add(inventory, SkillCategory::Consumable, SkillSubCategory::Barrel);
  Frame();
  expectTruth("with full hands");
  EXPECT_EQ(PartOf(*screen.HealButton, "Count").Get<Text>()->Value, "x2");

  const auto cooldownOf = [&](Slot slot) -> const Image& {
    return *PartOf(*screen.ButtonOf(slot), "Cooldown").Get<Image>();
  };
  Match()->MainPlayer.InputHolder.ShootInput({0, 1}, Slot::FirstWeapon, false);
  ASSERT_TRUE(Until([&] { return inventory.IsInventoryInBufferMode(); }));
  Frame();
  EXPECT_EQ(cooldownOf(Slot::Special).FillAmount, 1) << "the special can't interrupt the turtle's blow";
  for (const Slot slot : {Slot::ThirdWeapon, Slot::Special}) {
    SCOPED_TRACE(NameOf(slot));
    const Image& cooldown = cooldownOf(slot);
    ASSERT_TRUE(Until([&] { return inventory.CanUseSkill(slot); }));
    Frame();
    EXPECT_EQ(cooldown.FillAmount, 0);
    if (slot == Slot::Special) {
      Match()->MainPlayer.InputHolder.SpecialInputDown({0, 1});
    } else {
      Match()->MainPlayer.InputHolder.ShootInput({0, 1}, slot, false);
    }
    ASSERT_TRUE(Until([&] { return !inventory.CanUseSkill(slot); }));
    Frame();
    EXPECT_GT(cooldown.FillAmount, 0.5f) << "the player would press in vain";
  }
}

TEST_F(MatchScreenTest, FiguresFollowTheFight) {
  Begin();
  const GameplayView& screen = Screen();
  MatchReferee& referee = *Match()->Referee();
  SceneObject& player = Match()->MainPlayer.Behaviour()->GetObject();
  Frame();
  const int alive = std::stoi(screen.PlayersAlive->Value);
  EXPECT_EQ(alive, static_cast<int>(referee.InGamePlayers().size()) + referee.GuardsAlive());
  EXPECT_EQ(screen.PlayerKills->Value, "0");
  const auto people = referee.InGamePlayers();
  const auto enemy = std::ranges::find_if(people, [&](const auto& other) { return other != &player; });
  (*enemy)->Get<HealthController>()->Defeat(&player, ChangeHealthOrigin::Unknown);
  Frame();
  EXPECT_EQ(screen.PlayersAlive->Value, std::to_string(alive - 1));
  EXPECT_EQ(screen.PlayerKills->Value, "1");
  referee.TeamManager.SetTeamSize(2);
  Frame();
  EXPECT_EQ(screen.PlayersAlive->Value, std::to_string(referee.TeamManager.GetAliveTeamsCount() + 1))
      << "the guards are one more team";
  std::set<std::string> times;
  for (int step = 0; step < 660; step++) {
    Game.GetWorld().FixedStep();
    times.insert(screen.MatchTime->Value);
  }
  EXPECT_THAT(times, testing::IsSupersetOf({"0:09", "0:10"}));
}

TEST_F(MatchScreenTest, TheDeadReadWhomTheyWatch) {
  Begin();
  GoWhereThereIsRoom();
  const GameplayView& screen = Screen();
  SceneObject& own = Match()->MainPlayer.Behaviour()->GetObject();
  const Ref<SceneObject> body = &own;  // the match may remove it before the test does
  const auto people = Match()->Referee()->InGamePlayers();
  for (size_t i = 0; i < 4; i++) {
    if (people[i] == &own) continue;
    people[i]->SetPosition(own.Position() +
                           Vec3{3 * static_cast<float>(i), 0, 5});  // only near bots are awake
    people[i]->Get<HealthController>()->CantDie = true;
  }
  Frame();
  own.Get<HealthController>()->Defeat(nullptr, ChangeHealthOrigin::Unknown);
  ASSERT_TRUE(Until([&] { return &Match()->MainPlayer.Behaviour()->GetObject() != &own; }));
  const GameplaySpectateView& panel = *screen.SpectateView;
  const auto text = [&](const char* name) { return PartOf(panel, name).Get<Text>()->Value; };
  const auto picture = [&](const char* name) {
    const SceneObject& part = PartOf(panel, name);
    return part.IsActive() ? part.Get<Image>()->Sprite : "";
  };
  std::set<const PlayerController*> watched;
  const MetagameDataCollection& data = App->Screens()->Shared.Data;
  for (const char* button : {"Next", "Previous", "Next"}) {
    PlayerController& player = *Match()->MainPlayer.Behaviour();
    watched.insert(&player);
    PlayerProfile equipped = player.PlayerProfile();
    equipped.Items = {{.Key = "bonus_life", .Level = 3}};
    player.Setup(equipped, true);
    auto& inventory = *player.Get<GameInventoryController>();
    inventory.AddSkill(*Skills()
                            .GetFirstSubCategorySkillObject(inventory.GetSupportedCategory(Slot::FirstWeapon))
                            .GetSkillProfile(SkillRarity::Rare));
    Add(inventory, SkillCategory::Potion, SkillSubCategory::Heal);
    Add(inventory, SkillCategory::Consumable, SkillSubCategory::Trap);
    Frame();
    const PlayerProfile& profile = player.PlayerProfile();
    SCOPED_TRACE(profile.Name);
    const CharacterObject* animal =
        AnyCharacter(GameCore::Of(Game.GetWorld()).Match.GameConfig->CharactersConfig, profile.CharacterKey);
    EXPECT_EQ(text("PlayerName"), profile.Name);
    EXPECT_THAT(text("CharacterName"), testing::HasSubstr(Localized(Game.GetWorld(), animal->Name)));
    EXPECT_EQ(text("CharacterTrophies"), std::to_string(profile.CharScore));
    EXPECT_EQ(picture("CharacterIcon"), animal->charPhoto);
    EXPECT_EQ(picture("WeaponIcon"), PictureOf(inventory.GetSkillInSlot(Slot::FirstWeapon)));
    EXPECT_EQ(picture("ConsumableIcon"), PictureOf(inventory.GetSkillInSlot(Slot::FirstConsumable)));
    EXPECT_EQ(picture("PotionIcon"), PictureOf(inventory.GetSkillInSlot(Slot::FirstPotion)));
    EXPECT_EQ(text("LevelLabel"), "3");
    EXPECT_EQ(picture("ImgItem"), data.MetagameItems->GetItemSprite("bonus_life"));
    for (int i = 0; i < 30; i++) Frame();  // a spectator can't change faster
    PartOf(panel, button).Get<Button>()->Click();
    for (int i = 0; i < 10; i++) Frame();
    EXPECT_NE(Match()->MainPlayer.Behaviour(), &player);
  }
  EXPECT_EQ(watched.size(), 2u) << "the first player is the one before the second";
  MainPlayerHolder& shown = Match()->MainPlayer;
  const std::string child = "char_kangaroochild";
  shown.Behaviour()->Setup({child, "child", "kangaroochild", "its mother's", 500, -1, -1}, true);
  Frame();
  EXPECT_EQ(text("PlayerName"), Localized(Game.GetWorld(), child)) << "it has beaten the player";
  shown.SetupUnspawnedPlayer(&shown.Behaviour()->GetObject());  // it has left the match
  EXPECT_FALSE(shown.Behaviour());
  Frame();

  Game.GetWorld().Destroy(body.Get());
  Frame();
  const auto controller =
      std::dynamic_pointer_cast<GameplayViewController>(Game.Wireframe().CurrentViewController());
  controller->OnSomeoneDiesDetailed({.OtherName = "Bob", .OtherHealth = 7});
  EXPECT_TRUE(IsReported("KillAction")) << "its last bomb has met somebody after its own end";
}

// Who comes back to its match can be told there that the device doesn't save its progress.
TEST_F(MatchScreenTest, ANoticeHidesNeitherALostLineNorTheVictory) {
  Begin();
  World& world = Game.GetWorld();
  Game.Wireframe().PresentNotice({.Heading = "Error"});
  const Ref<GenericPopupView> notice = world.FindFirst<GenericPopupView>();
  ASSERT_TRUE(notice);
  GameCore::Of(world).Match.Client->OnErrorHandler("the line is lost");
  Frame();
  EXPECT_FALSE(notice) << "the player doesn't read that the line is lost, and has no way out";
  EXPECT_TRUE(world.FindFirst<GenericPopupView>());

  Match()->Referee()->KillAllBots();  // this news was still on its way
  for (int i = 0; i < 5; i++) Frame();
  EXPECT_TRUE(world.FindFirst<GameplayWinnerView>()) << "the player has won and sees nothing of it";
  EXPECT_FALSE(world.FindFirst<GenericPopupView>());
}

}  // namespace
}  // namespace Skelder
