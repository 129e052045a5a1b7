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
using VoiceId = uint32_t;  // 0 is none

struct VoiceSetting {
  float Volume = 1;
  float Pitch = 1;
  float Pan = 0;  // -1 is left, 1 right
  bool operator==(const VoiceSetting&) const = default;
};

// Plays clips. It knows no events and no places, only clips and how loud each one plays now.
class ISoundDevice {
public:
  virtual ~ISoundDevice() = default;

  virtual ClipId AddClip(const std::string& name, const PackedSamples& samples) = 0;
  virtual void DropClip(ClipId clip) = 0;  // silences what plays it

  // None when all voices are busy.
  virtual VoiceId Play(ClipId clip, const VoiceSetting& setting, bool loops) = 0;
  virtual void Change(VoiceId voice, const VoiceSetting& setting) = 0;
  virtual void Stop(VoiceId voice) = 0;
  // False once it has ended by itself.
  virtual bool IsPlaying(VoiceId voice) = 0;

  // A voice that is fed piece by piece: left and right samples in turn.
  virtual VoiceId PlayStream(const VoiceSetting& setting) = 0;
  virtual void Feed(VoiceId stream, const PackedSamples& samples) = 0;
  // How many pieces wait to be heard, the one that plays included.
  virtual int Waiting(VoiceId stream) = 0;
};

// The machine's loudspeakers, by way of the library engine_sound_openal. Without any, the game goes on in
// silence; the log says so.
std::unique_ptr<ISoundDevice> OpenSoundDevice();

// The same mix, but into memory instead of a loudspeaker.
class ISoundRecorder : public ISoundDevice {
public:
  // Mixes the next moments: left and right samples in turn.
  virtual Samples Render(double seconds) = 0;
};
std::unique_ptr<ISoundRecorder> OpenSoundRecorder();

}  // namespace Skelder
