#pragma once

#include <algorithm>
#include <cstdlib>
#include <map>
#include <string>
#include <vector>

#include "engine/sound/SoundDevice.h"

namespace Skelder {

// A sound device without a loudspeaker, for tests. It remembers the names of what is playing.
class RecordingSound final : public ISoundDevice {
public:
  struct Voice {
    std::string Clip;  // "" for a stream
    VoiceSetting Setting;
    bool Loops = false;
    int Pieces = 0;        // for a stream: how many are waiting
    int LoudestPiece = 0;  // the highest sample in it
  };
  std::map<VoiceId, Voice> Voices;
  std::vector<std::string> Played;  // everything so far

  const Voice* Find(const std::string& clip) const {
    for (const auto& [id, voice] : Voices)
      if (voice.Clip == clip) return &voice;
    return nullptr;
  }
  // Ends all clips except loops. Streams use up a piece.
  void Finish() {
    std::erase_if(Voices,
                  [](const auto& voice) { return !voice.second.Loops && !voice.second.Clip.empty(); });
    for (auto& [id, voice] : Voices) voice.Pieces = std::max(voice.Pieces - 1, 0);
  }

  ClipId AddClip(const std::string& name, const PackedSamples&) override {
    _clips[++_last] = name;
    return _last;
  }
  void DropClip(ClipId clip) override { _clips.erase(clip); }
  VoiceId Play(ClipId clip, const VoiceSetting& setting, bool loops) override {
    return Start({_clips.at(clip), setting, loops});
  }
  void Change(VoiceId voice, const VoiceSetting& setting) override { Voices.at(voice).Setting = setting; }
  void Stop(VoiceId voice) override { Voices.erase(voice); }
  bool IsPlaying(VoiceId voice) override { return Voices.contains(voice); }
  VoiceId PlayStream(const VoiceSetting& setting) override { return Start({"", setting}); }
  void Feed(VoiceId stream, const PackedSamples& samples) override {
    Voice& voice = Voices.at(stream);
    voice.Pieces++;
    for (int sample : samples) voice.LoudestPiece = std::max(voice.LoudestPiece, std::abs(sample));
  }
  int Waiting(VoiceId stream) override { return Voices.at(stream).Pieces; }

private:
  VoiceId Start(Voice voice) {
    Played.push_back(voice.Clip);
    Voices[++_last] = std::move(voice);
    return _last;
  }
  std::map<ClipId, std::string> _clips;
  uint32_t _last = 0;
};

}  // namespace Skelder
