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
// Posts an event on an object if the player has switched on effects, or music. Returns the id of what is
// playing, or 0.
PlayingId Play(const SoundEvent& event, SceneObject& on);
PlayingId PlayMusic(const SoundEvent& event, SceneObject& on);
void Stop(World& world, PlayingId id);
}  // namespace SoundEvents

enum class SoundRTPCType : int32_t { None, DuckingHidden, DuckingMenuMusic, DangerZone };
namespace SoundRTPCTypeExtension {
// Returns the name of the parameter in the mix.
std::string Name(SoundRTPCType type);
}  // namespace SoundRTPCTypeExtension

// The sound event for each type of sound. Each table is a file in content/config/.
struct SoundConfigObject {
  SoundEventDictionary Sounds;
  // Returns false, and an empty event, if the type isn't in the table.
  bool HasSoundEvent(SoundType type, SoundEvent& event) const {
    event = Sounds.GetSoundEvent(type);
    return Sounds.Find(type) != nullptr;
  }
  static constexpr auto Fields = FieldList(Field("Sounds", &SoundConfigObject::Sounds));
};

// A long sound, and the event that ends it.
class SoundEventHolder {
public:
  // If the same sound is already playing, it goes on.
  void Play(const SoundEvent& startEvent, SceneObject& on, const SoundEvent& stopEvent = {},
            bool isMusic = false);
  // Starts the sound anew. Does nothing before the first Play.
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

// The position from which sounds are heard, on its own object.
class SoundListener {
public:
  SoundListener() = default;
  explicit SoundListener(SceneObject& parent);
  void Setup(Vec3 position, Quat rotation);

private:
  Ref<SceneObject> _audioListener;
};

// Plays all sounds of the game. A world without a sound engine is silent.
class SoundsManager final : public Singleton<SoundsManager> {
public:
  void Setup(IAssetBundleWrapper& bundle);
  // If no table has this type, returns an empty event and logs a warning.
  SoundEvent GetSoundEvent(SoundType type) const;

  static PlayingId Play(SoundType type, SceneObject& on);
  static void Stop(World& world, PlayingId id) { SoundEvents::Stop(world, id); }
  static void StopAll(World& world, SceneObject* on = nullptr);

  // The music plays until another one is requested.
  static void PlayMusic(World& world, SoundType type, SoundType stopType = SoundType::None);
  // Must be called when the player has switched the music on or off and the preference is stored.
  static void OnMusicEnabled(World& world, bool enabled);

  static void SetState(World& world, const std::string& group, const std::string& state);
  static void SetSwitch(const std::string& group, const std::string& state, SceneObject& on);
  // Without an object, the value applies to all objects.
  static void SetRTPC(World& world, SoundRTPCType type, float value, SceneObject* on = nullptr);
  static void ResetRTPC(World& world, const std::string& name, SceneObject* on = nullptr);

  static void SetupListener(World& world, Vec3 position, Quat rotation);
  static void ResetListener(World& world) { SetupListener(world, {}, {}); }

  // Empty before Setup, and if the file is missing or wrong.
  std::optional<SoundConfigObject> GameplaySounds, MetagameSounds, MusicSounds;

private:
  Ref<SceneObject> _soundManagerObj;
  SoundListener _soundListener;
  SoundEventHolder _musicHolder;
};

// The sound of a place in a scene. It plays as long as its object exists.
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
