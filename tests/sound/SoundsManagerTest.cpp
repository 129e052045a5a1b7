#include "SoundTest.h"
#include "core/PlayerPreferences.h"
#include "presentation/sound/SoundGroups.h"

namespace Skelder {
namespace {

using testing::ElementsAre;
using testing::Pair;

struct SoundsManagerTest : SoundTest {
  SoundsManagerTest() {
    Content->Files["config/GameplaySoundsObject.json"] = R"({"Sounds": {"ButtonOk": "Click"}})";
    Content->Files["config/MetagameSoundsObject.json"] =
        R"({"Sounds": {"ButtonOk": "Step", "ButtonBack": "Step"}})";
    Content->Files["config/MusicSoundsObject.json"] = R"({"Sounds": {
      "MusicMetagameStart": "Song", "MusicMetagameStop": "SongStop", "MusicGameplayStart": "Tune"}})";
    Load("Test");
    AssetBundleWrapper bundle(Content);
    SoundsManager::Instance(Game)->Setup(bundle);
  }
  size_t StreamsLeft() {
    Frames(30);
    return static_cast<size_t>(
        std::ranges::count_if(Device.Voices, [](auto& v) { return v.second.Clip.empty(); }));
  }
  void SwitchMusic(bool on) {
    Player.SoundMusicOn = on;
    SoundsManager::OnMusicEnabled(Game, on);
  }
  PlayerPreferences& Player = Game.AddService<PlayerPreferences>(Game.AddService<Preferences>());
  SceneObject& Here = Game.Create("Here");
};

TEST_F(SoundsManagerTest, TheFirstTableThatHasATypeCounts) {
  SoundsManager::Play(SoundType::ButtonOk, Here);
  SoundsManager::Play(SoundType::ButtonBack, Here);
  EXPECT_THAT(Device.Played, ElementsAre("Click", "Step/Grass"));

  std::vector<std::string> warnings;
  LogCapture capture([&](LogLevel, std::string_view text) { warnings.emplace_back(text); });
  EXPECT_EQ(SoundsManager::Play(SoundType::ButtonClose, Here), 0u);
  EXPECT_THAT(warnings, ElementsAre("<SoundsManager> Event sound not found for type ButtonClose"));
}

TEST_F(SoundsManagerTest, EffectsAndMusicAreSwitchedOffApart) {
  SoundsManager::PlayMusic(Game, SoundType::MusicMetagameStart);
  Player.SoundFxOn = false;
  EXPECT_EQ(SoundsManager::Play(SoundType::ButtonOk, Here), 0u);
  EXPECT_EQ(StreamsLeft(), 1u);
  Player.SoundFxOn = true;
  SwitchMusic(false);
  EXPECT_NE(SoundsManager::Play(SoundType::ButtonOk, Here), 0u);
  EXPECT_EQ(StreamsLeft(), 0u);
}

TEST_F(SoundsManagerTest, OneMusicPlaysAndComesBackWhenItIsSwitchedOnAgain) {
  SwitchMusic(true);  // before any music was requested
  EXPECT_EQ(StreamsLeft(), 0u);

  SoundsManager::PlayMusic(Game, SoundType::MusicMetagameStart, SoundType::MusicMetagameStop);
  SoundsManager::PlayMusic(Game, SoundType::MusicMetagameStart);
  EXPECT_EQ(Device.Played.size(), 1u);
  SoundsManager::PlayMusic(Game, SoundType::MusicGameplayStart);
  SwitchMusic(true);  // in the same frame
  EXPECT_EQ(StreamsLeft(), 1u);

  SwitchMusic(false);
  SoundsManager::PlayMusic(Game, SoundType::MusicMetagameStart, SoundType::MusicMetagameStop);
  EXPECT_EQ(StreamsLeft(), 0u);
  SwitchMusic(true);
  EXPECT_EQ(StreamsLeft(), 1u);
}

TEST_F(SoundsManagerTest, ThereIsMusicInTheNextSceneAndAfterARestart) {
  AssetBundleWrapper bundle(Content);
  Scene& menu = Game.CreateScene("menu");
  Game.SetActiveScene(menu);
  SoundsManager::Instance(Game)->Setup(bundle);
  SoundsManager::PlayMusic(Game, SoundType::MusicMetagameStart);
  Game.SetActiveScene(Game.CreateScene("arena"));
  Game.Unload(menu);
  EXPECT_EQ(StreamsLeft(), 1u);
  SoundsManager::PlayMusic(Game, SoundType::MusicGameplayStart);
  EXPECT_EQ(Device.Played.size(), 2u);
  SoundsManager::Instance(Game)->Setup(bundle);
  EXPECT_EQ(StreamsLeft(), 0u);
  SoundsManager::PlayMusic(Game, SoundType::MusicMetagameStart);
  EXPECT_EQ(StreamsLeft(), 1u);
}

TEST_F(SoundsManagerTest, StepsFollowTheGroundAndMusicFollowsTheFight) {
  SoundsManager::SetSwitch("Ground", "Snow", Here);
  SoundsManager::Play(SoundType::ButtonBack, Here);
  EXPECT_THAT(Device.Played, ElementsAre("Step/Snow"));
  SoundsManager::SetState(Game, "Fight", "Wild");
  SoundsManager::PlayMusic(Game, SoundType::MusicMetagameStart);
  Frames(5);
  int loudest = 0;
  for (const auto& [id, voice] : Device.Voices) loudest = std::max(loudest, voice.LoudestPiece);
  EXPECT_GT(loudest, 500) << "this music is only heard in a wild fight";
}

TEST_F(SoundsManagerTest, AllSoundsOfOneThingCanEndWithoutThoseOfOthers) {
  SceneObject& other = Game.Create("Other");
  for (SceneObject* object : {&Here, &other}) Engine->Post("Roll", *object);
  const auto left = [&] {
    Frames(20);
    return Device.Voices.size();
  };
  SoundsManager::StopAll(Game, &other);
  EXPECT_EQ(left(), 1u);
  SoundsManager::StopAll(Game);
  EXPECT_EQ(left(), 0u);
}

TEST_F(SoundsManagerTest, AListOfBanksAnswersOnceWithItsCounts) {
  std::vector<std::pair<int, int>> answers;
  auto load = [&](std::vector<SoundBank> banks, SoundBankLoadTiming timing) {
    SceneObject& object = Game.CreateInactive("Banks");
    auto& loader = object.Add<SoundBankListLoader>();
    loader.soundBanks = std::move(banks);
    loader.loadTiming = timing;
    loader.loadFinish.ConnectForever([&](int loaded, int failed) { answers.emplace_back(loaded, failed); });
    object.SetActive(true);
    return &loader;
  };
  auto waitForAnswer = [&] {
    bool done = false;
    while (!done) {
      done = !answers.empty();
      Frames(1);
    }
    Frames(5);
    return std::exchange(answers, {});
  };
  load({{"Test"}, {"Missing"}, {"Test"}}, SoundBankLoadTiming::OnCreate);
  EXPECT_THAT(waitForAnswer(), ElementsAre(Pair(2, 1)));
  load({{"Test"}}, SoundBankLoadTiming::OnStart)->LoadSoundBanks();
  EXPECT_THAT(waitForAnswer(), ElementsAre(Pair(1, 0)));

  auto* custom = load({}, SoundBankLoadTiming::Custom);
  Frames(2);
  EXPECT_TRUE(answers.empty());
  custom->LoadSoundBanks();
  EXPECT_THAT(std::exchange(answers, {}), ElementsAre(Pair(0, 0))) << "an empty list has nothing to wait for";
  custom->soundBanks = {{""}};
  custom->LoadSoundBanks();
  EXPECT_THAT(std::exchange(answers, {}), ElementsAre(Pair(0, 1)));

  ComponentRegistry registry;
  RegisterSoundComponents(registry);
  TemplateLibrary templates(Game, *Content, registry);
  Content->Files["objects/Arena.json"] =
      R"({"SoundBankListLoader": {"SoundBanks": ["Test"], "LoadTiming": "OnStart"}})";
  templates.Create("Arena").Get<SoundBankListLoader>()->loadFinish.ConnectForever(
      [&](int loaded, int failed) { answers.emplace_back(loaded, failed); });
  EXPECT_THAT(waitForAnswer(), ElementsAre(Pair(1, 0))) << "a template names its banks";
}

TEST_F(SoundsManagerTest, AnAmbientSoundLivesAsLongAsItsObject) {
  ComponentRegistry registry;
  RegisterSoundComponents(registry);
  TemplateLibrary templates(Game, *Content, registry);
  Content->Files["objects/Mill.json"] = R"({"SoundAmbient": {"Event": "Roll"}})";
  SceneObject& mill = templates.Create("Mill");
  Frames(2);
  EXPECT_NE(Device.Find("Roll"), nullptr);
  Game.Destroy(&mill);
  Frames(20);
  EXPECT_EQ(Device.Find("Roll"), nullptr);
}

TEST(SoundGroups, HeavyCharactersSoundLikeLightOnes) {
  using namespace SoundGroupCharacterType;
  EXPECT_EQ(AsString(State::Heavy), "Light");
  EXPECT_EQ(AsString(State::Shark), "Shark");
  EXPECT_EQ(AsString(static_cast<State>(9)), "");
}

}  // namespace
}  // namespace Skelder
