// show-sound: plays sounds as in the game. See --help.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iostream>
#include <thread>

#include "core/AssetBundleLibrary.h"
#include "engine/CommandLine.h"
#include "engine/sound/SoundEngine.h"
#include "engine/sound/WavFile.h"

namespace Skelder {
namespace {

constexpr const char* Help = R"(show-sound EVENT... [options]
Plays the events one after another; "all" means all events.
  --out FILE.wav      writes them there instead, and prints their volumes
  --seconds SECONDS   of each event; without it, all of it
  --set GROUP=VALUE   can be given several times
Uses the content of this build. SKELDER_CONTENT replaces parts of it with a folder.
)";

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

Options ReadOptions(CommandLine& line) {
  Options options;
  std::string setting;
  line.Read("--out", options.File);
  line.Read("--seconds", options.Seconds);
  while (line.Read("--set", setting)) {
    const size_t equals = setting.find('=');
    if (equals == std::string::npos)
      throw UsageError("--set: expected GROUP=VALUE instead of \"" + setting + "\"");
    options.Settings.emplace_back(setting.substr(0, equals), setting.substr(equals + 1));
  }
  options.Events = line.Words();
  if (options.Events.empty()) throw UsageError("expected an event");
  return options;
}

void Run(CommandLine& line) {
  const Options options = ReadOptions(line);
  if (options.File.empty()) {
    auto device = OpenSoundDevice();
    Listening(options, *device, nullptr).Run();
  } else {
    auto recorder = OpenSoundRecorder();
    WriteWav(options.File, Listening(options, *recorder, recorder.get()).Run());
  }
}

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  return Skelder::RunProgram(count, arguments, Skelder::Help, Skelder::Run);
}
