#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <thread>

#include "core/AssetBundleLibrary.h"
#include "engine/sound/RecordingSound.h"
#include "presentation/sound/SoundBankListLoader.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

struct TextFiles final : IContent {
  std::optional<std::string> Read(const std::string& path) override {
    auto found = Files.find(path);
    return found == Files.end() ? std::nullopt : std::optional(found->second);
  }
  std::vector<std::string> List(const std::string&) override { return {}; }
  std::map<std::string, std::string> Files;
};

// A world with a recording device and a small sound bank.
struct SoundTest : testing::Test {
  SoundTest() {
    Content->Files["sounds/Mix.json"] = R"({
      "Buses": {"Near": {"Reach": [5, 10], "VolumeBy": {"Hidden": [[0, 0], [100, 1]]}}, "All": {"Volume": 0.5}},
      "Switches": {"Ground": ["Grass", "Snow", "Ice"]},
      "States": {"Fight": ["Calm", "Wild"]},
      "Parameters": {"Hidden": 100}})";
    Content->Files["sounds/Test.json"] = R"({
      "Bus": "Near",
      "Voices": {"cat": {"Pitch": 400}, "lion": {"Pitch": 120}},
      "Scores": {"Song": {"Form": "A", "Rounds": {"A": [1]}, "State": "Fight",
                          "Instruments": {"Bell": {"Layers": [{}]}},
                          "Parts": [{"Instrument": "Bell", "Lines": ["1..."], "In": {"Wild": 1}}]}},
      "Events": {
        "Click": {"Bus": "All", "Vary": 0, "Sound": [{"Fade": 0.05}]},
        "Step": {"Vary": 0, "Sound": {"By": "Ground", "Grass": [{"Fade": 0.05}], "Snow": [{"Fade": 0.05}]}},
        "Shout": {"Sound": {"Say": "ha"}},
        "Crash": {"With": ["Click", "Shout"]},
        "Roll": {"Vary": 0, "Sound": {"Loop": 0.1, "Layers": [{}]}},
        "Rolls": {"Sound": {"Loop": 0.1, "Layers": [{}]}},
        "RollStop": {"Stops": ["Roll"]},
        "Blast": {"Lowers": {"All": 0.5}, "Sound": [{"Fade": 0.05}]},
        "Song": {"Bus": "All", "Music": "Song"}, "SongStop": {"Bus": "All", "Stops": ["Song"]},
        "Tune": {"Bus": "All", "Music": "Song"}
      }})";
    Engine = &Game.AddService<SoundEngine>(Game, Device, *Content);
  }

  void Load(const std::string& bank) {
    bool done = false;
    Engine->LoadBank(bank, [&](bool) { done = true; });
    WaitFor(done);
  }
  void WaitFor(const bool& done) {
    while (!done) {
      Frames(1);
      std::this_thread::yield();
    }
  }
  void Frames(int count) {
    for (int i = 0; i < count; i++) Game.Advance(1. / 60);
  }

  std::shared_ptr<TextFiles> Content = std::make_shared<TextFiles>();
  RecordingSound Device;
  World Game;
  SoundEngine* Engine;
};

}  // namespace Skelder
