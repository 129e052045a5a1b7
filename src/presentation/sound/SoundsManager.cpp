#include "presentation/sound/SoundsManager.h"

#include "core/PlayerPreferences.h"
#include "engine/TemplateCall.h"
#include "presentation/sound/SoundBankListLoader.h"

namespace Skelder {

void RegisterSoundComponents(ComponentRegistry& registry) {
  registry.Add<SoundAmbient>();
  registry.Add<SoundBankListLoader>();
  AddCall(registry, "SoundBankListLoader.LoadSoundBanks", &SoundBankListLoader::LoadSoundBanks);
}

namespace {

PlayingId Post(const SoundEvent& event, SceneObject& on, Stored<bool> PlayerPreferences::*isOn) {
  auto* engine = on.GetWorld().FindService<SoundEngine>();
  if (!engine || !event.IsValid()) return 0;
  auto* player = on.GetWorld().FindService<PlayerPreferences>();
  return !player || player->*isOn ? engine->Post(event.Name, on) : 0;
}

template <class F>
void WithEngine(World& world, F&& call) {
  if (auto* engine = world.FindService<SoundEngine>()) call(*engine);
}

// Returns null if the world has no sound.
SoundsManager* ManagerOf(World& world) {
  return world.FindService<SoundEngine>() ? SoundsManager::Instance(world) : nullptr;
}

}  // namespace

PlayingId SoundEvents::Play(const SoundEvent& event, SceneObject& on) {
  return Post(event, on, &PlayerPreferences::SoundFxOn);
}
PlayingId SoundEvents::PlayMusic(const SoundEvent& event, SceneObject& on) {
  return Post(event, on, &PlayerPreferences::SoundMusicOn);
}
void SoundEvents::Stop(World& world, PlayingId id) {
  WithEngine(world, [&](SoundEngine& engine) { engine.Stop(id); });
}

std::string SoundRTPCTypeExtension::Name(SoundRTPCType type) {
  switch (type) {
    case SoundRTPCType::DuckingHidden:
      return "Ducking_Hidden";
    case SoundRTPCType::DuckingMenuMusic:
      return "Ducking_Menu_Music";
    case SoundRTPCType::DangerZone:
      return "DangerZone";
    default:
      return "None";
  }
}

// SoundEventHolder

void SoundEventHolder::Play(const SoundEvent& startEvent, SceneObject& on, const SoundEvent& stopEvent,
                            bool isMusic) {
  if (_startEvent.IsValid() && _startEvent == startEvent) return;
  _gameObject = &on;
  _startEvent = startEvent;
  _stopEvent = stopEvent;
  _isMusic = isMusic;
  Reset();
}

void SoundEventHolder::Reset() {
  if (!_gameObject) return;
  Stop();
  _isPlaying = true;
  _eventId = Post(_startEvent);
}

void SoundEventHolder::Stop() {
  if (_isPlaying && _gameObject) {
    SoundEvents::Stop(_gameObject->GetWorld(), _eventId);
    Post(_stopEvent);
  }
  _isPlaying = false;
}

PlayingId SoundEventHolder::Post(const SoundEvent& event) const {
  return _isMusic ? SoundEvents::PlayMusic(event, *_gameObject) : SoundEvents::Play(event, *_gameObject);
}

// SoundListener

SoundListener::SoundListener(SceneObject& parent)
    : _audioListener(&parent.GetWorld().Create("SoundListenerObject", &parent)) {
  WithEngine(parent.GetWorld(), [&](SoundEngine& engine) { engine.Listener = _audioListener; });
}

void SoundListener::Setup(Vec3 position, Quat rotation) {
  if (_audioListener) _audioListener->SetPlace(position, rotation);
}

// SoundsManager

void SoundsManager::Setup(IAssetBundleWrapper& bundle) {
  auto load = [&](const char* name) -> std::optional<SoundConfigObject> {
    auto document = bundle.LoadAsset(name);
    if (!document) return std::nullopt;
    std::optional<SoundConfigObject> table;
    Guarded([&] { table = ReadJson<SoundConfigObject>(document->Root()); });
    return table;
  };
  GameplaySounds = load("GameplaySoundsObject");
  MetagameSounds = load("MetagameSoundsObject");
  MusicSounds = load("MusicSoundsObject");

  World& world = GetWorld();
  if (_soundManagerObj) world.Destroy(_soundManagerObj.Get());
  _soundManagerObj = &world.Create("SoundsManagerObject");
  world.Keep(*_soundManagerObj);
  _soundListener = SoundListener(*_soundManagerObj);
  _musicHolder = {};
}

SoundEvent SoundsManager::GetSoundEvent(SoundType type) const {
  SoundEvent event;
  for (const auto* table : {&GameplaySounds, &MetagameSounds, &MusicSounds})
    if (*table && (*table)->HasSoundEvent(type, event)) return event;
  std::string name(NameOf(type));
  LogWarning("<SoundsManager> Event sound not found for type " +
             (name.empty() ? std::to_string(static_cast<int>(type)) : name));
  return {};
}

PlayingId SoundsManager::Play(SoundType type, SceneObject& on) {
  auto* manager = ManagerOf(on.GetWorld());
  return manager ? SoundEvents::Play(manager->GetSoundEvent(type), on) : 0;
}

void SoundsManager::StopAll(World& world, SceneObject* on) {
  WithEngine(world, [&](SoundEngine& engine) { engine.StopAll(on); });
}

void SoundsManager::PlayMusic(World& world, SoundType type, SoundType stopType) {
  auto* manager = ManagerOf(world);
  if (!manager || !manager->_soundManagerObj) return;
  SoundEvent stop = stopType == SoundType::None ? SoundEvent{} : manager->GetSoundEvent(stopType);
  manager->_musicHolder.Play(manager->GetSoundEvent(type), *manager->_soundManagerObj, stop, true);
}

void SoundsManager::OnMusicEnabled(World& world, bool enabled) {
  auto* manager = ManagerOf(world);
  if (!manager) return;
  enabled ? manager->_musicHolder.Reset() : manager->_musicHolder.Stop();
}

void SoundsManager::SetState(World& world, const std::string& group, const std::string& state) {
  WithEngine(world, [&](SoundEngine& engine) { engine.SetState(group, state); });
}

void SoundsManager::SetSwitch(const std::string& group, const std::string& state, SceneObject& on) {
  WithEngine(on.GetWorld(), [&](SoundEngine& engine) { engine.SetSwitch(group, state, on); });
}

void SoundsManager::SetRTPC(World& world, SoundRTPCType type, float value, SceneObject* on) {
  WithEngine(world, [&](SoundEngine& engine) {
    engine.SetParameter(SoundRTPCTypeExtension::Name(type), value, on);
  });
}

void SoundsManager::ResetRTPC(World& world, const std::string& name, SceneObject* on) {
  WithEngine(world, [&](SoundEngine& engine) { engine.ResetParameter(name, on); });
}

void SoundsManager::SetupListener(World& world, Vec3 position, Quat rotation) {
  if (auto* manager = ManagerOf(world)) manager->_soundListener.Setup(position, rotation);
}

}  // namespace Skelder
