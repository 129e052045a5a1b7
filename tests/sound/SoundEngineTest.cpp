#include "SoundTest.h"

namespace Skelder {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct SoundEngineTest : SoundTest {
  SoundEngineTest() { Load("Test"); }
  float VolumeOf(const std::string& clip) {
    const RecordingSound::Voice* voice = Device.Find(clip);
    return voice ? voice->Setting.Volume : -1;
  }
  SceneObject& Here = Game.Create("Here");
};

TEST_F(SoundEngineTest, ASwitchAndAVoiceChooseWhatIsHeard) {
  Engine->Post("Step", Here);
  Engine->SetSwitch("Ground", "Snow", Here);
  Engine->Post("Step", Here);
  Frames(1);
  Engine->SetSwitch("Ground", "Ice", Here);  // there is no sound for it
  Engine->Post("Step_cat", Here);
  Engine->Post("Step_lion", Here);  // at the same moment, so it isn't played twice
  Engine->Post("Step", Game.Create("Somebody else"));
  Engine->Post("Shout_lion", Here);
  EXPECT_THAT(Device.Played,
              ElementsAre("Step/Grass", "Step/Snow", "Step/Grass", "Step/Grass", "Shout/lion"));
  EXPECT_EQ(Engine->Post("Shout_mouse", Here), 0u);
  EXPECT_EQ(Engine->Post("Nothing", Here), 0u);

  Device.Played.clear();
  Engine->Post("Crash_cat", Here);
  EXPECT_THAT(Device.Played, ElementsAre("Click", "Shout/cat")) << "the event consists of these";
}

// Each rolling bomb must be heard.
TEST_F(SoundEngineTest, ALoopNeverEndsAnother) {
  for (int i = 0; i < 9; i++) Engine->Post("Roll", Game.Create("Bomb"));
  Frames(20);
  EXPECT_EQ(Device.Voices.size(), 9u);
}

// Otherwise the shots of a large fight use up all voices, and new ones are silent.
TEST_F(SoundEngineTest, ANewShotEndsTheOldestOfManyEqualOnes) {
  std::vector<PlayingId> shots;
  for (int i = 0; i < 9; i++) {
    shots.push_back(Engine->Post("Step", Game.Create("Shooter")));
    Frames(1);
  }
  Frames(20);
  EXPECT_LT(Device.Voices.size(), 9u);
  EXPECT_FALSE(Engine->IsPlaying(shots.front()));
  EXPECT_TRUE(Engine->IsPlaying(shots.back()));
}

TEST_F(SoundEngineTest, ABlastLowersTheMusicAndOnlyAsLongAsItIsHeard) {
  Engine->Post("Song", Here);
  Frames(1);
  const auto music = [&] { return VolumeOf(""); };
  const float before = music();
  Engine->Post("Blast", Here);
  Frames(60);
  EXPECT_LT(music(), before);
  Device.Finish();
  Frames(60);
  EXPECT_EQ(music(), before);
}

TEST_F(SoundEngineTest, WhatIsFarOrHiddenIsQuietAndWhatIsAsideIsHeardFromThere) {
  SceneObject& ears = Game.Create("Ears");
  Engine->Listener = &ears;
  Here.SetPosition({3, 0, 0});
  PlayingId roll = Engine->Post("Roll", Here);
  EXPECT_FLOAT_EQ(VolumeOf("Roll"), 1);
  EXPECT_GT(Device.Find("Roll")->Setting.Pan, 0);
  Engine->Post("Click", Here);
  EXPECT_EQ(Device.Find("Click")->Setting.Pan, 0) << "it has no place";

  Here.SetPosition({0, 0, 7.5f});
  Frames(1);
  EXPECT_FLOAT_EQ(VolumeOf("Roll"), 0.25f);
  EXPECT_FLOAT_EQ(Device.Find("Roll")->Setting.Pan, 0);
  Engine->SetParameter("Hidden", 50, &Here);
  Frames(1);
  EXPECT_LT(VolumeOf("Roll"), 0.2f);
  Engine->ResetParameter("Hidden", &Here);

  Here.SetPosition({0, 0, 20});
  Frames(1);
  EXPECT_EQ(VolumeOf("Roll"), -1) << "needs no voice out of reach";
  EXPECT_TRUE(Engine->IsPlaying(roll));
  EXPECT_EQ(Engine->Post("Step", Here), 0u);
  Here.SetPosition({0, 0, 5});
  Frames(1);
  EXPECT_FLOAT_EQ(VolumeOf("Roll"), 1);
}

TEST_F(SoundEngineTest, ALoopEndsWithItsObjectOrItsStopEventAndTheRestRingsOut) {
  SceneObject& other = Game.Create("Other");
  Engine->Post("Roll", Here);
  Engine->Post("Roll", other);
  Engine->Post("Rolls", other);
  Engine->Post("Step", Here);
  Engine->Post("RollStop", other);
  Engine->Stop(Engine->Post("Roll", Game.Create("Third")));
  Frames(20);
  EXPECT_EQ(Device.Voices.size(), 3u);
  EXPECT_NE(Device.Find("Rolls"), nullptr) << "it is another event";
  Game.Destroy(&other);
  Game.Destroy(&Here);
  Frames(20);
  EXPECT_NE(Device.Find("Step/Grass"), nullptr);
  EXPECT_EQ(Device.Find("Roll"), nullptr);
  Device.Finish();
  Frames(1);
  EXPECT_TRUE(Device.Voices.empty());
}

TEST_F(SoundEngineTest, MusicIsPlayedAheadAndFollowsTheState) {
  Engine->Post("Song", Here);
  Frames(1);
  ASSERT_EQ(Device.Voices.size(), 1u);
  constexpr int ahead = 10;
  auto& stream = Device.Voices.begin()->second;
  EXPECT_EQ(stream.Pieces, ahead);
  EXPECT_EQ(stream.LoudestPiece, 0);
  EXPECT_EQ(stream.Setting.Pitch, 1);
  Engine->SetState("Fight", "Wild");
  for (int i = 0; i < ahead; i++) {
    Device.Finish();
    Frames(1);
  }
  EXPECT_EQ(stream.Pieces, ahead);
  EXPECT_GT(stream.LoudestPiece, 500);

  Score drum{.Rounds = {{"A", {1}}}, .Form = "A"};
  drum.Instruments["Drum"].Layers = LoadJson<std::vector<SoundLayer>>(R"([{"Fade": 0.05}])", "drum");
  drum.Parts = {{.Instrument = "Drum", .Lines = {"X"}}};
  Random random;
  Musicians musicians(std::make_shared<Orchestra>(drum), random);
  constexpr size_t beats = 200;
  for (size_t i = 0; i < beats; i++) musicians.PlaySixteenth("");
  EXPECT_LT(musicians.NotesSounding(), beats / 10) << "notes that have ended are still kept";
}

TEST_F(SoundTest, AWorldMayEndWhileABankLoads) {
  Engine->LoadBank("Test");
}

// An endless sound can be requested before its bank is loaded. An example is the menu's music on a slow
// machine.
TEST_F(SoundTest, EndlessSoundsWaitForTheirBank) {
  bool done = false;
  Engine->LoadBank("Test", [&](bool loaded) { done = loaded; });
  SceneObject& here = Game.Create("Here");
  EXPECT_NE(Engine->Post("Song", here), 0u);
  EXPECT_EQ(Engine->Post("Click", here), 0u);
  EXPECT_TRUE(Device.Voices.empty());
  WaitFor(done);
  Frames(1);
  EXPECT_EQ(Device.Voices.size(), 1u);
}

TEST_F(SoundTest, MistakesInABankAreToldWithFileAndPlace) {
  struct Case {
    std::string Bank, Expected;
  };
  SoundMix mix = SoundMix::Load(*Content);
  for (const auto& [bank, expected] : {
           Case{R"({"Events": {"A": {"Bus": "Nowhere"}}})", "Events.A: expected one of the Buses"},
           Case{R"({"Bus": "All", "Events": {"A": {"Sound": [{"Pich": 3}]}}})", "Pich"},
           Case{R"({"Bus": "All", "Events": {"A": {"Sound": {"By": "Ground", "Snow": []}}}})", "\"Grass\""},
           Case{R"({"Bus": "All", "Events": {"A": {"Sound": {"Say": "ha"}}}})", "Voices"},
           Case{R"({"Bus": "All", "Events": {"A": {"Music": "B"}}})", "not \"B\""},
           Case{R"({"Bus": "All", "Events": {"A": {"With": ["B"]}, "B": {"With": ["A"]}}})", "circle"},
           Case{R"({"Scores": {"S": {"Form": "A", "Rounds": {"A": [1]}, "Instruments": {"I": {}},
                                     "Parts": [{"Instrument": "I", "Lines": ["1.?"]}]}}})",
                "'?'"},
       }) {
    Content->Files["sounds/Bad.json"] = bank;
    try {
      BankContent::Load(*Content, "Bad", mix);
      ADD_FAILURE() << bank;
    } catch (const ContentError& error) {
      EXPECT_THAT(error.what(), HasSubstr("sounds/Bad.json"));
      EXPECT_THAT(error.what(), HasSubstr(expected));
    }
  }
}

}  // namespace
}  // namespace Skelder
