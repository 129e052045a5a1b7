#include <algorithm>
#include <cmath>
#include <fstream>
#include <iterator>

#include "Paths.h"
#include "SoundTest.h"
#include "core/PlayerPreferences.h"
#include "engine/sound/WavFile.h"

namespace Skelder {
namespace {

// The game's own sounds, mixed as a player hears them.
struct MixTest : testing::Test {
  MixTest() {
    auto content = AssetBundleLibrary::OpenLocalBundle();
    Engine = &Game.AddService<SoundEngine>(Game, *Recorder, *content);
    AssetBundleWrapper bundle(content);
    SoundsManager::Instance(Game)->Setup(bundle);
    int waiting = 0;
    for (const char* bank : {"Interface", "Music", "Movement", "Weapons", "Arena", "Voices"}) {
      waiting++;
      Engine->LoadBank(bank, [&](bool loaded) {
        EXPECT_TRUE(loaded) << bank;
        waiting--;
      });
    }
    while (waiting) Game.Advance(1. / 60);
    Content = content;
  }

  struct Levels {
    // In decibels below the highest possible volume. Only one in 10,000 samples is louder than the peak:
    // nobody hears the others.
    double Peak = 0, Rms = 0;
  };
  // Records this many seconds to a file and measures them.
  Levels Listen(double seconds, const std::function<void(int frame)>& play = {}) {
    Samples heard;
    for (int frame = 0; frame < seconds * 60; frame++) {
      if (play) play(frame);
      Game.Advance(1. / 60);
      Samples now = Recorder->Render(1. / 60);
      heard.insert(heard.end(), now.begin(), now.end());
    }
    std::string path = SKELDER_BUILD_DIR "/tests/sound/mix.wav";
    WriteWav(path, heard);
    std::ifstream file(path, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(file), {}};
    constexpr size_t header = 44;
    EXPECT_EQ(bytes.size(), header + heard.size() * 2);
    std::vector<double> values;
    double power = 0;
    for (size_t i = header; i + 1 < bytes.size(); i += 2) {
      auto sample =
          static_cast<int16_t>(static_cast<uint8_t>(bytes[i]) | static_cast<uint8_t>(bytes[i + 1]) << 8);
      double value = std::abs(sample / 32767.);
      values.push_back(value);
      power += value * value;
    }
    const auto peak = values.end() - static_cast<ptrdiff_t>(values.size() / 10'000) - 1;
    std::ranges::nth_element(values, peak);
    auto decibels = [](double value) { return 20 * std::log10(std::max(value, 1e-6)); };
    return {decibels(*peak), decibels(std::sqrt(power / static_cast<double>(heard.size())))};
  }

  std::unique_ptr<ISoundRecorder> Recorder = OpenSoundRecorder();
  std::shared_ptr<IContent> Content;
  World Game;
  SoundEngine* Engine;
  PlayerPreferences& Player = Game.AddService<PlayerPreferences>(Game.AddService<Preferences>());
};

TEST_F(MixTest, AFullFightIsLoudButNeverClipsAndMusicStaysWithoutEffects) {
  SoundsManager::PlayMusic(Game, SoundType::MusicGameplayStart, SoundType::MusicGameplayStop);
  SoundsManager::SetState(Game, "Combat", "Combat_High");
  struct Fighter {
    SceneObject* Object;
    std::string Character, Weapon;
  };
  std::vector<Fighter> fighters;
  const char* animals[] = {"cat", "lion", "panda", "penguin", "shark", "turtle", "gorilla", "kangaroo"};
  const char* weapons[] = {"Shotgun",    "Melee", "Throw",    "Sniper",
                           "MachineGun", "Bomb",  "BombRoll", "Shotgun"};
  for (size_t i = 0; i < std::size(animals); i++) {
    float angle = static_cast<float>(i) * 0.8f, distance = 1.5f * static_cast<float>(i);
    SceneObject& object = Game.Create(animals[i]);
    object.SetPosition({std::cos(angle) * distance, 0, std::sin(angle) * distance});
    fighters.push_back({&object, animals[i], weapons[i]});
  }
  auto fight = [&](int frame) {
    for (size_t i = 0; i < fighters.size(); i++) {
      const auto& [object, character, weapon] = fighters[i];
      int time = frame + static_cast<int>(i) * 7;
      auto post = [&](const std::string& event) { SoundEvents::Play({event}, *object); };
      if (time % 14 == 0) post("CharacterFootstep_" + character);
      if (time % 60 == 0) post("SkillUse_" + weapon), post("CharacterVOUseWeapon_" + character);
      if (time % 60 == 20) post("SkillActivate_bow"), post("CharacterVOHitMedium_" + character);
      if (time % 240 == 40) post("SkillActivate_Bomb"), post("CharacterVODeath_" + character);
    }
  };
  Levels loud = Listen(12, fight);
  EXPECT_LT(loud.Peak, -0.2) << "clips";
  EXPECT_GT(loud.Peak, -8);
  EXPECT_GT(loud.Rms, -24);
  EXPECT_LT(loud.Rms, -14);

  Player.SoundFxOn = false;
  Listen(2);  // waits until all sounds have ended
  Levels music = Listen(8, fight);
  EXPECT_GT(music.Rms, -34);
  EXPECT_LT(music.Rms, loud.Rms - 4) << "music stays behind the fight";

  Player.SoundMusicOn = false;
  SoundsManager::OnMusicEnabled(Game, false);
  Listen(2);
  EXPECT_LT(Listen(1, fight).Peak, -80);
}

}  // namespace
}  // namespace Skelder
