#include "presentation/bombs/TimeBombRing.h"

#include "characters/MainPlayerHolder.h"
#include "match/MatchRefereeHolder.h"
#include "presentation/BaseRendererController.h"
#include "presentation/MatchPresentation.h"
#include "presentation/aims/CircleRenderer.h"
#include "skills/bombs/Bombs.h"
#include "skills/bombs/TimeBombController.h"

namespace Skelder {

namespace {

class TimeBombRenderer final : public BaseRenderer {};

class TimeBombRendererController final : public BaseRendererController<TimeBombRenderer>,
                                         public IGameUpdateObserver,
                                         public ITimeBomb {
public:
  void Setup(const MatchOnScreen& screen) {
    _mainPlayer = &screen.MainPlayer;
    Get<TimeBombController>()->AddStartHandler(Initialize());
  }
  void OnBounce(int32_t, bool) override {}
  // It may go off before the ring is there.
  void OnExplode() override {
    _exploded = true;
    if (Renderer()) GetWorld().Destroy(&Release()->GetObject());
  }

protected:
  void OnInitialized() override {
    constexpr float border = 0.1f;
    if (_exploded || Get<TimeBombController>()->HasExploded()) return;
    SceneObject& ring = GetWorld().Create("BombRing");
    _circle = &ring.Add<CircleRenderer>();
    _circle->SetupCircleSize(Bomb().Radius, border);
    SetRenderer(&ring.Add<TimeBombRenderer>());
    UpdateLoop();
  }
  void UpdateLoop() override {
    if (!_circle) return;
    const Ticks fuse = Bomb().ExplosionTick - Bomb().SpawnTick;
    const float burnt = fuse > Ticks(0) ? Clamp01((Tick() - Bomb().SpawnTick).Seconds() / fuse.Seconds()) : 1;
    const auto* player = _mainPlayer->Behaviour();
    const bool isFriend =
        player && Core().Match.RefereeHolder->IsSameTeam(player->NetId(), Bomb().PlayerNetId);
    const RingColors colors = RingColorsOf(burnt, Bomb().Damage, isFriend);
    _circle->SetupCircleColor(colors.Fill, colors.Border);
    _circle->SetupFillFactor(burnt);
  }

private:
  const TimeBombProperties& Bomb() const { return Get<TimeBombController>()->NetworkTimeBombProperties(); }

  MainPlayerHolder* _mainPlayer = nullptr;
  Ref<CircleRenderer> _circle;
  bool _exploded = false;
};

}  // namespace

RingColors RingColorsOf(float burnt, int damage, bool isFriend) {
  constexpr Color weak{1, 0.9215686f, 0.0156863f, 1}, strong{1, 0, 0, 1};
  const Color hurts = Lerp(weak, strong, Clamp01(static_cast<float>(damage - 200) / 300));
  const Color side = isFriend ? Color{1, 1, 1, 1} : Color{1, 0, 0, 1};
  return {hurts.WithAlpha(0.7f * burnt * burnt), side.WithAlpha((0.75f * burnt + 0.25f) * 0.5f)};
}

void ShowRing(SceneObject& bomb, const MatchOnScreen& screen) {
  bomb.Add<TimeBombRendererController>().Setup(screen);
}

}  // namespace Skelder
