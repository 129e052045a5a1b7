#pragma once

#include <atomic>
#include <functional>
#include <future>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/World.h"
#include "engine/sound/BankContent.h"

namespace Skelder {

// A sound that an event has started. 0 means none.
using PlayingId = uint32_t;

// Plays the sounds for events on the objects of a world. A service of the world; servers have none.
class SoundEngine final : public IWorldService {
public:
  // Throws ContentError if there is no mix.
  SoundEngine(World& world, ISoundDevice& device, IContent& content);
  ~SoundEngine() override;

  // From now on, the bank's events can be posted. They can be heard some frames later; then `completion` is
  // told whether there was no error. Errors are logged.
  void LoadBank(const std::string& name, std::function<void(bool loaded)> completion = {});

  // Returns 0 if nothing is played. Endless sounds start as soon as their bank is loaded.
  PlayingId Post(const std::string& event, SceneObject& on);
  void Stop(PlayingId id);
  bool IsPlaying(PlayingId id) const;
  void StopAll(const SceneObject* on = nullptr);  // without an object, stops everything

  std::vector<std::string> Events() const;  // the events of all banks

  // These set the values on which sounds depend, for all objects or for one.
  void SetState(const std::string& group, const std::string& state) { _states[group] = state; }
  void SetSwitch(const std::string& group, const std::string& value, const SceneObject& on);
  void SetParameter(const std::string& name, float value, const SceneObject* on = nullptr);
  void ResetParameter(const std::string& name, const SceneObject* on = nullptr);

  // The object that hears the sounds. Without one, they are heard at the world's origin.
  Ref<SceneObject> Listener;

  void BeforeFrame() override;

private:
  // The values that were set for one object.
  struct Emitter {
    Ref<const SceneObject> Object;
    std::map<std::string, std::string> Switches;
    std::map<std::string, float> Parameters;
  };
  struct Playing {
    PlayingId Id;
    FoundCue Found;
    std::string Path;  // the path of its clip
    uint64_t Frame;    // the frame in which it has started
    float Pitch = 1;
    // The object, and where it was last seen. A sound can last longer than its object.
    Ref<const SceneObject> On;
    Vec3 Place;
    float VolumeBy = 1, PitchBy = 1;
    float Fade = 1, FadePerSecond = 0;
    VoiceId Voice = 0;
    VoiceSetting Heard;
    std::unique_ptr<Musicians> Players;
    bool IsEnding() const { return FadePerSecond < 0; }
  };
  struct Loading {
    std::function<void(bool)> Completion;
    std::vector<std::pair<std::string, PackedSamples>> Clips;
    std::map<std::string, std::shared_ptr<const Orchestra>> Orchestras;
    // Must be last, because its destructor waits for the thread that uses the members above
    std::future<void> Rendering;
  };

  void FinishLoading();
  bool Begin(Playing& sound);
  void End(Playing& sound);
  void LowerBuses(float seconds);
  void Follow(Playing& sound) const;
  // Returns false when it is over.
  bool Update(Playing& sound, float seconds);
  float Nearness(const Playing& sound) const;
  VoiceSetting SettingFor(const Playing& sound) const;
  std::string PathOf(const FoundCue& found, const SceneObject& on) const;
  float Parameter(const std::string& name, const SceneObject* on) const;
  float ByParameters(const std::map<std::string, Curve>& curves, const SceneObject* on) const;
  const Emitter* FindEmitter(const SceneObject* on) const;
  Emitter& EmitterOf(const SceneObject& on);
  std::string StateOf(const std::string& group) const;

  World& _world;
  ISoundDevice& _device;
  IContent& _content;
  const SoundMix _mix;
  std::map<std::string, SoundCue> _events;
  std::unordered_map<std::string, std::vector<ClipId>> _clips;  // the different versions for each path
  std::map<std::string, std::shared_ptr<const Orchestra>> _orchestras;
  std::atomic<bool> _quits = false;
  std::vector<std::unique_ptr<Loading>> _loading;

  std::vector<Playing> _playing;
  PlayingId _lastId = 0;
  std::unordered_map<const SceneObject*, Emitter> _emitters;
  std::map<std::string, std::string> _states;
  std::map<std::string, float> _parameters;
  // The present volume of each bus after other sounds have made it quieter
  std::map<std::string, float> _lowered;
};

}  // namespace Skelder
