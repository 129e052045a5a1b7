#include "presentation/arena/RedZonePresentation.h"

#include <algorithm>

#include "characters/MainPlayerHolder.h"
#include "engine/Template.h"
#include "match/RedZoneController.h"
#include "presentation/MatchPresentation.h"
#include "presentation/arena/RedZoneRenderer.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

namespace {

class RedZoneRendererController final : public BaseRendererController<RedZoneRenderer>,
                                        public IGameUpdateObserver {
public:
  void Setup() { Get<RedZoneController>()->AddStartHandler(Initialize()); }

protected:
  void OnInitialized() override { MakeRenderer<"renderers/RedZoneRenderer">().SetupRedZone(); }
  void UpdateLoop() override {
    const auto& zone = *Get<RedZoneController>();
    if (Renderer()) Renderer()->UpdateRedZone(zone.Radius(), zone.Position());
  }
};

// Plays the sound of the fire for the main player. It is louder near the zone's edge.
class RedZoneSoundController final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  void Setup(const MatchOnScreen& screen) {
    _mainPlayer = &screen.MainPlayer;
    _stopped = Get<RedZoneController>()->OnStop.Connect([this] { Stop(); });
  }

protected:
  void FixedUpdateLoop() override {
    constexpr int ticksBetween = 30;
    constexpr float heardFrom = 40, silentFrom = 40.5f;  // the distance from the edge, inside the zone
    const auto& zone = *Get<RedZoneController>();
    const auto* player = _mainPlayer->Behaviour();
    if (!zone.HasBegun() || !player || _ticks++ % ticksBetween != 0) return;
    const float depth =
        std::max(0.f, zone.Radius() - Distance(player->GetObject().Position(), zone.Position()));
    SoundsManager::SetRTPC(GetWorld(), SoundRTPCType::DangerZone,
                           std::max(0.f, (heardFrom - depth) / heardFrom * 100), &GetObject());
    if (_isPlaying ? depth > silentFrom : depth < heardFrom) {
      _isPlaying = !_isPlaying;
      (_isPlaying ? _enter : _exit) = SoundsManager::Play(
          _isPlaying ? SoundType::PlayerEnterRedZone : SoundType::PlayerExitRedZone, GetObject());
    }
  }
  void OnDestroy() override { Stop(); }

private:
  void Stop() {
    for (PlayingId sound : {_enter, _exit}) SoundsManager::Stop(GetWorld(), sound);
  }

  MainPlayerHolder* _mainPlayer = nullptr;
  Connection _stopped;
  int _ticks = 0;
  bool _isPlaying = false;
  PlayingId _enter = 0, _exit = 0;
};

}  // namespace

void ShowRedZone(SceneObject& zone, const MatchOnScreen& screen) {
  zone.Add<RedZoneRendererController>().Setup();
  zone.Add<RedZoneSoundController>().Setup(screen);
}

void RegisterArenaPresentation(ComponentRegistry& registry) {
  registry.Add<RedZoneRenderer>();
}

}  // namespace Skelder
