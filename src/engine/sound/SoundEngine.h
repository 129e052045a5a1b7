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

// One sound that an event has begun; 0 is none.
using PlayingId = uint32_t;

// Turns events on the objects of a world into what is heard. A service of the world; a server has none.
class SoundEngine final : public IWorldService {
public:
  // Throws ContentError without a mix.
  SoundEngine(World& world, ISoundDevice& device, IContent& content);
  ~SoundEngine() override;

  // The events of a bank are known from here on, and can be heard some frames later; then `completion` is
  // told whether all went well. What went wrong is in the log.
  void LoadBank(const std::string& name, std::function<void(bool loaded)> completion = {});

  // 0 when there is nothing to be heard. Sounds without an end start as soon as their bank is there.
  PlayingId Post(const std::string& event, SceneObject& on);
  void Stop(PlayingId id);
  bool IsPlaying(PlayingId id) const;
  void StopAll(const SceneObject* on = nullptr);  // without an object: everything

  std::vector<std::string> Events() const;  // all that the banks have

  // Sets the values that sounds depend on: for all, or for those on one object.
  void SetState(const std::string& group, const std::string& state) { _states[group] = state; }
  void SetSwitch(const std::string& group, const std::string& value, const SceneObject& on);
  void SetParameter(const std::string& name, float value, const SceneObject* on = nullptr);
  void ResetParameter(const std::string& name, const SceneObject* on = nullptr);

  // Whose ears hear; the world's origin as long as there are none.
  Ref<SceneObject> Listener;

  void BeforeFrame() override;

private:
  // The values set on one object.
  struct Emitter {
    Ref<const SceneObject> Object;
    std::map<std::string, std::string> Switches;
    std::map<std::string, float> Parameters;
  };
  struct Playing {
    PlayingId Id;
    FoundCue Found;
    std::string Path;  // of its clip
    uint64_t Frame;    // in which it began
    float Pitch = 1;
    // Of its object, as it was last seen: a sound may outlive it.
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
    std::future<void> Rendering;  // last: it is waited for before what it fills goes
  };

  void FinishLoading();
  bool Begin(Playing& sound);
  void End(Playing& sound);
  void LowerBuses(float seconds);
  void Follow(Playing& sound) const;
  // False once it is over.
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
  std::unordered_map<std::string, std::vector<ClipId>> _clips;  // the takes, by path
  std::map<std::string, std::shared_ptr<const Orchestra>> _orchestras;
  std::atomic<bool> _quits = false;
  std::vector<std::unique_ptr<Loading>> _loading;

  std::vector<Playing> _playing;
  PlayingId _lastId = 0;
  std::unordered_map<const SceneObject*, Emitter> _emitters;
  std::map<std::string, std::string> _states;
  std::map<std::string, float> _parameters;
  std::map<std::string, float> _lowered;  // how loud each bus is beside what lowers it
};

}  // namespace Skelder
