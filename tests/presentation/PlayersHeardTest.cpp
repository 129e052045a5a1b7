#include "presentation/Meeting.h"
#include "presentation/players/PlayerSoundController.h"

namespace Skelder {
namespace {

// The game's content with a bank in which each event of players and their things is a click. Other than the
// real sounds, it is ready at once.
struct Clicks final : IContent {
  explicit Clicks(std::shared_ptr<IContent> game) : Game(std::move(game)) {}
  std::optional<std::string> Read(const std::string& path) override {
    if (path != "sounds/Clicks.json") return Game->Read(path);
    const std::string click = R"([{ "Wave": "Noise", "Fade": 0.001 }])";
    std::string events = R"("CharacterFootstep": { "Sound": { "By": "Surface_Material", "Grass": )" + click +
                         R"(, "Bush": )" + click + "} }";
    for (const auto& [name, type] : EnumTable(SoundType{}))
      if (type > SoundType::None && type < SoundType::GameplayDropCollectStart &&
          type != SoundType::CharacterFootstep)
        events += ", \"" + std::string(name) + R"(": { "Sound": )" + click + " }";
    return R"({ "Bus": "Voices", "Events": { )" + events + " } }";
  }
  std::vector<std::string> List(const std::string& folder) override { return Game->List(folder); }
  std::shared_ptr<IContent> Game;
};

struct PlayersHeardTest : MeetingTest {
  PlayersHeardTest() { Match.Content = std::make_shared<Clicks>(Match.Content); }

  struct Event {
    const char* What;
    std::function<void(PlayerSoundController&)> Happens;
    std::vector<std::string> Sounds;
  };
  void ExpectToHear(TestMatch::Participant& fox, SceneObject& animal, const std::vector<Event>& events) {
    const RecordingSound& speaker = Screens[&fox.TheWorld].Speaker;
    auto& played = Screens[&fox.TheWorld].Speaker.Played;
    for (const Event& event : events) {
      Match.Steps(1);
      played.clear();
      event.Happens(*animal.Get<PlayerSoundController>());
      Match.Steps(1);
      EXPECT_THAT(played, testing::UnorderedElementsAreArray(event.Sounds))
          << "when the animal " << event.What;
      EXPECT_TRUE(played.empty() ||
                  std::ranges::any_of(speaker.Voices,
                                      [](const auto& voice) { return voice.second.Setting.Volume > 0; }))
          << "when the animal " << event.What;
    }
  }
};

TEST_F(PlayersHeardTest, WhatAnAnimalDoesIsHeardNearby) {
  auto& fox = Join("fox", "cat", {0, 0, 0});
  SceneObject& cat = Meet(fox, "cat");
  Hear(fox, {"Clicks"});
  const GameSkillsConfig& skills = Match.Config->SkillsConfig;
  const SkillObject& gun = skills.GetFirstSubCategorySkillObject(SkillCategory::Gun);
  const SkillProfile rare = *gun.GetSkillProfile(SkillRarity::Rare);
  const SkillProfile unique = *gun.GetSkillProfile(SkillRarity::Unique);
  using Player = PlayerSoundController;
  const auto steps = [](Player& player) {
    player.Get<PlayerRendererController>()->OnAnimationEvent("StepLeft");
    player.Get<PlayerRendererController>()->OnAnimationEvent("Other");
  };
  const auto walks = [](BiomeType from, BiomeType to) {
    return [=](Player& player) { player.OnBiomeChange(from, to); };
  };
  using enum BiomeType;
  using enum ChangeHealthOrigin;
  ExpectToHear(
      fox, cat,
      {{"is scratched", [](Player& p) { p.OnReceiveHit({.Damage = 1}); }, {"CharacterVOHitLight"}},
       {"is struck hard", [](Player& p) { p.OnReceiveHit({.Damage = 5000}); }, {"CharacterVOHitHard"}},
       {"is hurt", [](Player& p) { p.OnTookDamage(9, 0, DamageProjectile); }, {}},
       {"is protected", [](Player& p) { p.OnTookDamage(0, 9, DamageProjectile); }, {"SkillSufferDamage"}},
       {"takes a shield", [](Player& p) { p.OnAddedShield(); }, {"CharacterVOUseShield"}},
       {"drinks a potion",
        [](Player& p) { p.OnHealed(HealConsumable); },
        {"SkillUse", "CharacterVOUseMedKit"}},
       {"eats grass", [](Player& p) { p.OnHealed(HealGrassRecovery); }, {"SkillUse"}},
       {"recovers", [](Player& p) { p.OnHealed(HealAutoPassive); }, {}},
       {"falls", [](Player& p) { p.OnGround(nullptr); }, {"CharacterVODizzy"}},
       {"is helped up", [](Player& p) { p.OnRevive(); }, {"CharacterVORevived"}},
       {"takes up a weapon",
        [&](Player& p) { p.OnSkillAdded(&rare, nullptr); },
        {"SkillPickup", "CharacterVOPickItem"}},
       {"takes up a unique weapon",
        [&](Player& p) { p.OnSkillAdded(&unique, &rare); },
        {"SkillPickup", "CharacterVOPickUnique"}},
       {"loses its weapon", [&](Player& p) { p.OnSkillAdded(nullptr, &unique); }, {}},
       {"aims",
        [&](Player& p) {
          p.UpdateAimRotation(rare, {1, 0});
        },
        {"SkillAim"}},
       {"aims on",
        [&](Player& p) {
          p.UpdateAimRotation(rare, {0, 1});
        },
        {}},
       {"aims again",
        [&](Player& p) {
          p.StopAimRotation();
          p.UpdateAimRotation(rare, {1, 0});
        },
        {"SkillAim"}},
       {"has aimed",
        [&](Player& p) {
          p.StopAimRotationImmediately();
          Match.Steps(10);
          EXPECT_FALSE(Screens[&fox.TheWorld].Speaker.Find("SkillAim"));
        },
        {}},
       {"shoots",
        [&](Player& p) { p.OnPlayerShot(rare.Category(), rare.SubCategory(), 9, 1); },
        {"SkillUse", "CharacterVOUseWeapon"}},
       {"strikes into the air", [](Player& p) { p.OnHitMeleeAttack(false); }, {}},
       {"strikes", [](Player& p) { p.OnHitMeleeAttack(true); }, {"SkillActivate"}},
       {"lays a trap",
        [](Player& p) { p.OnConsumableUsed(SkillSubCategory::Trap); },
        {"SkillUse", "CharacterVOUseTrap"}},
       {"builds a crate",
        [](Player& p) { p.OnConsumableUsed(SkillSubCategory::DestructibleBox); },
        {"SkillUse", "CharacterVOUseBox"}},
       {"is angry", [](Player& p) { p.ShowSticker(StickerType::Angry); }, {"CharacterVOEmoteAngry"}},
       {"laughs", [](Player& p) { p.ShowSticker(StickerType::Laugh); }, {"CharacterVOEmoteLaugh"}},
       {"offers peace", [](Player& p) { p.ShowSticker(StickerType::Friends); }, {"CharacterVOEmoteFlag"}},
       {"walks on grass", steps, {"CharacterFootstep/Grass"}},
       {"enters a bush", walks(GrassDefault, BushDefault), {"CharacterEnterBush"}},
       {"walks in a bush", steps, {"CharacterFootstep/Bush"}},
       {"leaves a bush", walks(BushDefault, Snow), {"CharacterExitBush"}},
       {"enters water", walks(Snow, Water), {"CharacterEnterWater"}},
       {"leaves water", walks(Water, GrassDefault), {"CharacterExitWater"}},
       {"begins to slip", [](Player& p) { p.OnStartSliding(); }, {"CharacterIceStartSlide"}},
       {"slips on", [](Player& p) { p.OnStartSliding(); }, {}},
       {"slips no more", [](Player& p) { p.OnStopSliding(); }, {"CharacterIceStopSlide"}},
       {"is frightened", [](Player& p) { p.StartEffect(EffectType::Stun, 1); }, {"CharacterVOLionScared"}},
       {"glides", [](Player& p) { p.StartEffect(EffectType::Slide, 1); }, {"CharacterFootstepSlide"}},
       {"glides on", [](Player& p) { p.StopEffect(EffectType::Slow); }, {}},
       {"glides into water",
        walks(GrassDefault, Water),
        {"CharacterEnterWater", "CharacterFootstepSlideStop"}},
       {"glides out of it", walks(Water, GrassDefault), {"CharacterExitWater", "CharacterFootstepSlide"}},
       {"glides no more", [](Player& p) { p.StopEffect(EffectType::Slide); }, {"CharacterFootstepSlideStop"}},
       {"walks into water", walks(GrassDefault, Water), {"CharacterEnterWater"}},
       {"walks out of it", walks(Water, GrassDefault), {"CharacterExitWater"}},
       {"begins its special",
        [](Player& p) { p.StartSpecial(SpecialProperties("DoubleDash")); },
        {"CharacterStartActiveSkill", "CharacterVOSpecial"}},
       {"ends its special",
        [](Player& p) { p.StopSpecial(SpecialProperties("DoubleDash")); },
        {"CharacterStopActiveSkill", "CharacterVOSpecialStop"}},
       {"uses its passive",
        [](Player& p) { p.OnStartPassiveSkillEffect(); },
        {"CharacterPassiveSkill", "CharacterVOPassive"}},
       {"has killed", [](Player& p) { p.KillOpponent(); }, {"CharacterVOKill"}},
       {"has won", [](Player& p) { p.VictoryPose(); }, {"CharacterVOVictoryPose"}},
       {"dies", [](Player& p) { p.OnDied(nullptr); }, {"CharacterVODeath", "CharacterDeathPoof"}},
       {"is dead",
        [&](Player& p) {
          p.OnGround(nullptr);
          p.OnReceiveHit({.Damage = 1});
          steps(p);
        },
        {}}});
}

TEST_F(PlayersHeardTest, SomeAnimalsSoundDifferentDuringTheirSpecials) {
  auto& fox = Join("fox", "cat", {0, 0, 0});
  Hear(fox, {"Clicks"});
  using Player = PlayerSoundController;
  const auto begins = [](const char* special) {
    return [=](Player& player) { player.StartSpecial(SpecialProperties(special)); };
  };
  const auto ends = [](const char* special) {
    return [=](Player& player) { player.StopSpecial(SpecialProperties(special)); };
  };
  const auto isHit = [](Player& player) { player.OnReceiveHit({.Damage = 1}); };
  // One sound contains several shots of a machine gun.
  const auto shoots = [](Player& player) {
    player.OnPlayerShot(SkillCategory::Bow, SkillSubCategory::BowLong, 1, 1);
  };
  ExpectToHear(
      fox, Meet(fox, "turtle"),
      {{"hides in its shell", begins("Immunity"), {"CharacterStartActiveSkill", "CharacterVOSpecial"}},
       {"is hit in its shell", isHit, {"CharacterPassiveSkill"}},
       {"comes out", ends("Immunity"), {"CharacterStopActiveSkill", "CharacterVOSpecialStop"}},
       {"is hit outside", isHit, {"CharacterVOHitLight"}}});
  ExpectToHear(fox, Meet(fox, "lion"),
               {{"rages", begins("Rage"), {"CharacterVOSpecialStop"}},
                {"takes a deep breath", begins("RoarGun"), {"CharacterVOSpecial"}},
                {"rages while it roars", begins("Rage"), {}},
                {"roars", ends("RoarGun"), {"CharacterStartActiveSkill", "CharacterStopActiveSkill"}},
                {"calms down", ends("Rage"), {"CharacterStopActiveSkill"}},
                {"shoots", shoots, {"SkillUse", "CharacterVOUseWeapon"}},
                {"shoots on", shoots, {"CharacterVOUseWeapon"}},
                {"rages after its roar",
                 [&](Player& player) {
                   Match.Steps(50);
                   begins("Rage")(player);
                 },
                 {"CharacterVOSpecialStop"}},
                {"dies", [](Player& p) { p.OnDied(nullptr); }, {"CharacterVODeath", "CharacterDeathPoof"}},
                {"rages after its death", begins("Rage"), {}}});
}

TEST_F(PlayersHeardTest, AnimalsInTheMenusSpeakOnlyWhileTheyAreShown) {
  auto& fox = Join("fox", "cat", {0, 0, 0});
  Hear(fox, {"Clicks"});
  World& menu = fox.TheWorld;
  auto& played = Screens[&menu].Speaker.Played;
  const auto speaks = [&] {
    played.clear();
    constexpr double longestPause = 12;
    for (double seconds = 0; seconds < longestPause + 2; seconds += 0.25) menu.Frame(0.25);
    return std::ranges::count(played, "CharacterVOCharSelect") > 0;
  };
  for (const char* animal : {"lion", "chameleon"}) {
    const CharacterObject& character = *Match.Config->CharactersConfig.GetCharacterByKey(animal);
    auto& shown = *menu.Service<TemplateLibrary>().Create(character.RendererPrefab).Get<CharacterRenderer>();
    shown.Setup(&character, &menu.Create("Screen"), false);
    shown.PlayCharStore();
    EXPECT_TRUE(speaks()) << animal;
    shown.StopCharStore();
    EXPECT_FALSE(speaks()) << animal << ": another one is looked at";
    menu.Destroy(&shown.GetObject());
  }
}

}  // namespace
}  // namespace Skelder
