#pragma once

#include <string>

#include "core/AssetBundleLibrary.h"
#include "core/Singleton.h"
#include "core/SoundTypes.h"
#include "engine/sound/SoundEngine.h"

namespace Skelder {

class ComponentRegistry;
void RegisterSoundComponents(ComponentRegistry& registry);

namespace SoundEvents {
// Posts an event on an object while the player has effects, or music, switched on. The id of what plays, 0
// for nothing.
PlayingId Play(const SoundEvent& event, SceneObject& on);
PlayingId PlayMusic(const SoundEvent& event, SceneObject& on);
void Stop(World& world, PlayingId id);
}  // namespace SoundEvents

enum class SoundRTPCType : int32_t { None, DuckingHidden, DuckingMenuMusic, DangerZone };
namespace SoundRTPCTypeExtension {
// The parameter's name in the mix.
std::string Name(SoundRTPCType type);
}  // namespace SoundRTPCTypeExtension

// Which event each type of sound posts: a file in content/config/.
struct SoundConfigObject {
  SoundEventDictionary Sounds;
  // False, and no event, when the table lacks the type.
  bool HasSoundEvent(SoundType type, SoundEvent& event) const {
    event = Sounds.GetSoundEvent(type);
    return Sounds.Find(type) != nullptr;
  }
  static constexpr auto Fields = FieldList(Field("Sounds", &SoundConfigObject::Sounds));
};

// One long sound and the event that ends it.
class SoundEventHolder {
public:
  // Goes on with what plays when the start event is the same.
  void Play(const SoundEvent& startEvent, SceneObject& on, const SoundEvent& stopEvent = {},
            bool isMusic = false);
  // From the beginning; nothing while there was no Play yet.
  void Reset();
  void Stop();
  bool IsPlaying() const { return _isPlaying; }

private:
  PlayingId Post(const SoundEvent& event) const;

  SoundEvent _startEvent, _stopEvent;
  bool _isPlaying = false, _isMusic = false;
  Ref<SceneObject> _gameObject;
  PlayingId _eventId = 0;
};

// The ears, on an object of their own.
class SoundListener {
public:
  SoundListener() = default;
  explicit SoundListener(SceneObject& parent);
  void Setup(Vec3 position, Quat rotation);

private:
  Ref<SceneObject> _audioListener;
};

// Everything that the game lets be heard goes through here. A world without a sound engine is silent.
class SoundsManager final : public Singleton<SoundsManager> {
public:
  void Setup(IAssetBundleWrapper& bundle);
  // The empty event, and a warning, for a type that no table has.
  SoundEvent GetSoundEvent(SoundType type) const;

  static PlayingId Play(SoundType type, SceneObject& on);
  static void Stop(World& world, PlayingId id) { SoundEvents::Stop(world, id); }
  static void StopAll(World& world, SceneObject* on = nullptr);

  // One music plays at a time, until another one is asked for.
  static void PlayMusic(World& world, SoundType type, SoundType stopType = SoundType::None);
  // To be called once the player has switched it and the preference is stored.
  static void OnMusicEnabled(World& world, bool enabled);

  static void SetState(World& world, const std::string& group, const std::string& state);
  static void SetSwitch(const std::string& group, const std::string& state, SceneObject& on);
  // Without an object: for all.
  static void SetRTPC(World& world, SoundRTPCType type, float value, SceneObject* on = nullptr);
  static void ResetRTPC(World& world, const std::string& name, SceneObject* on = nullptr);

  static void SetupListener(World& world, Vec3 position, Quat rotation);
  static void ResetListener(World& world) { SetupListener(world, {}, {}); }

  // Absent before Setup, and when their file is missing or wrong.
  std::optional<SoundConfigObject> GameplaySounds, MetagameSounds, MusicSounds;

private:
  Ref<SceneObject> _soundManagerObj;
  SoundListener _soundListener;
  SoundEventHolder _musicHolder;
};

// A sound of a place in a scene: it plays as long as its object is there.
class SoundAmbient final : public Component {
  SoundEvent _event;
  PlayingId _soundId = 0;

public:
  static constexpr auto Fields = FieldList(Field("Event", &SoundAmbient::_event));

protected:
  void Start() override { _soundId = SoundEvents::Play(_event, GetObject()); }
  void OnDestroy() override { SoundEvents::Stop(GetWorld(), _soundId); }
};

}  // namespace Skelder
