#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace Skelder {

constexpr int SamplesPerSecond = 44100;
using Samples = std::vector<float>;  // from -1 to 1
using PackedSamples = std::vector<int16_t>;
PackedSamples Pack(std::span<const float> samples);

using ClipId = uint32_t;
using VoiceId = uint32_t;  // 0 means none

struct VoiceSetting {
  float Volume = 1;
  float Pitch = 1;
  float Pan = 0;  // from -1 for left to 1 for right
  bool operator==(const VoiceSetting&) const = default;
};

// Plays clips. It knows neither events nor places, but only clips and their present volumes.
class ISoundDevice {
public:
  virtual ~ISoundDevice() = default;

  virtual ClipId AddClip(const std::string& name, const PackedSamples& samples) = 0;
  virtual void DropClip(ClipId clip) = 0;  // also stops the voices that play it

  // Returns 0 if all voices are in use.
  virtual VoiceId Play(ClipId clip, const VoiceSetting& setting, bool loops) = 0;
  virtual void Change(VoiceId voice, const VoiceSetting& setting) = 0;
  virtual void Stop(VoiceId voice) = 0;
  // Returns false when it has ended by itself.
  virtual bool IsPlaying(VoiceId voice) = 0;

  // Starts a voice that receives its samples in pieces. Left and right samples alternate.
  virtual VoiceId PlayStream(const VoiceSetting& setting) = 0;
  virtual void Feed(VoiceId stream, const PackedSamples& samples) = 0;
  // Returns how many pieces haven't been played to their end.
  virtual int Waiting(VoiceId stream) = 0;
};

// Opens the machine's loudspeakers with the library engine_sound_openal. If there are none, the game is
// silent, and the log says so.
std::unique_ptr<ISoundDevice> OpenSoundDevice();

// Writes the same mix to memory instead of a loudspeaker.
class ISoundRecorder : public ISoundDevice {
public:
  // Returns the next seconds as alternating left and right samples.
  virtual Samples Render(double seconds) = 0;
};
std::unique_ptr<ISoundRecorder> OpenSoundRecorder();

}  // namespace Skelder
