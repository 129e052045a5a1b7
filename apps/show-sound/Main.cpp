// show-sound EVENT... [--out FILE.wav] [--seconds S] [--set GROUP=VALUE]...: plays events one after another,
// as in the game. With a file, writes them there instead and prints their volumes. "all" means all events.
// Uses the content of this build. SKELDER_CONTENT replaces parts of it with a folder.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iostream>
#include <thread>

#include "core/AssetBundleLibrary.h"
#include "engine/sound/SoundEngine.h"
#include "engine/sound/WavFile.h"

namespace Skelder {
namespace {

struct Options {
  std::vector<std::string> Events;
  std::string File;
  double Seconds = 0;  // for each event; 0 waits until its end
  std::vector<std::pair<std::string, std::string>> Settings;
};

class Listening {
public:
  Listening(const Options& options, ISoundDevice& device, ISoundRecorder* recorder)
      : _options(options),
        _recorder(recorder),
        _content(AssetBundleLibrary::OpenLocalBundle()),
        _engine(_world.AddService<SoundEngine>(_world, device, *_content)) {}

  Samples Run() {
    int waiting = 0;
    for (const std::string& file : _content->List("sounds")) {
      std::string bank = file.substr(0, file.find('.'));
      if (bank == "Mix") continue;
      waiting++;
      _engine.LoadBank(bank, [&](bool) { waiting--; });
    }
    while (waiting) Frame(false);
    SceneObject& object = _world.Create("Here");
    for (const auto& [group, value] : _options.Settings) {
      _engine.SetState(group, value);
      _engine.SetSwitch(group, value, object);
    }
    std::vector<std::string> events = _options.Events;
    if (events == std::vector<std::string>{"all"}) events = _engine.Events();
    Samples all;
    for (const std::string& event : events) {
      Samples heard = Hear(event, object);
      if (_recorder) Tell(event, heard);
      all.insert(all.end(), heard.begin(), heard.end());
    }
    return all;
  }

private:
  static constexpr double FrameSeconds = 1. / 60;

  Samples Frame(bool isHeard = true) {
    _world.Advance(FrameSeconds);
    if (_recorder && isHeard) return _recorder->Render(FrameSeconds);
    std::this_thread::sleep_for(std::chrono::duration<double>(FrameSeconds));
    return {};
  }
  Samples Hear(const std::string& event, SceneObject& object) {
    Samples heard;
    PlayingId id = _engine.Post(event, object);
    if (!id) id = _engine.Post(event + "_cat", object);  // phrases need a speaker
    if (!id) std::cerr << event << ": nothing to be heard\n";
    constexpr double longest = 4;
    double end = _options.Seconds > 0 ? _options.Seconds : longest;
    for (double time = 0; id && time < end && _engine.IsPlaying(id); time += FrameSeconds) {
      Samples frame = Frame();
      heard.insert(heard.end(), frame.begin(), frame.end());
    }
    _engine.StopAll();
    while (id && _engine.IsPlaying(id)) {
      Samples frame = Frame();
      heard.insert(heard.end(), frame.begin(), frame.end());
    }
    return heard;
  }
  static void Tell(const std::string& event, const Samples& heard) {
    float peak = 0;
    double power = 0, loudest = 0;
    constexpr size_t moment = SamplesPerSecond / 10;  // 50 ms for both ears
    for (size_t i = 0; i < heard.size(); i++) {
      peak = std::max(peak, std::abs(heard[i]));
      power += heard[i] * heard[i];
      if (i >= moment) power -= heard[i - moment] * heard[i - moment];
      loudest = std::max(loudest, power);
    }
    auto decibels = [](double value) { return 20 * std::log10(std::max(value, 1e-5)); };
    std::printf("%-36s %5.2f s   peak %6.1f dB   loudest %6.1f dB\n", event.c_str(),
                static_cast<double>(heard.size()) / 2 / SamplesPerSecond, decibels(peak),
                decibels(std::sqrt(loudest / moment)));
  }

  const Options& _options;
  ISoundRecorder* _recorder;
  std::shared_ptr<IContent> _content;
  World _world;
  SoundEngine& _engine;
};

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  using namespace Skelder;
  Options options;
  for (int i = 1; i < count; i++) {
    std::string word = arguments[i];
    auto value = [&] { return i + 1 < count ? std::string(arguments[++i]) : std::string(); };
    if (word == "--out") {
      options.File = value();
    } else if (word == "--seconds") {
      options.Seconds = std::atof(value().c_str());
    } else if (word == "--set") {
      std::string setting = value();
      size_t equals = setting.find('=');
      if (equals != std::string::npos)
        options.Settings.emplace_back(setting.substr(0, equals), setting.substr(equals + 1));
    } else {
      options.Events.push_back(word);
    }
  }
  if (options.Events.empty()) {
    std::cerr << "usage: show-sound EVENT... [--out FILE.wav] [--seconds S] [--set GROUP=VALUE]...\n";
    return 2;
  }
  try {
    if (options.File.empty()) {
      auto device = OpenSoundDevice();
      Listening(options, *device, nullptr).Run();
    } else {
      auto recorder = OpenSoundRecorder();
      WriteWav(options.File, Listening(options, *recorder, recorder.get()).Run());
    }
  } catch (const std::exception& error) {
    std::cerr << "show-sound: " << error.what() << "\n";
    return 1;
  }
}
