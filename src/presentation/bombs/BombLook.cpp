#include "presentation/bombs/BombLook.h"

#include <algorithm>

#include "engine/Template.h"
#include "engine/view/Stage.h"
#include "skills/bombs/BombProjectileController.h"
#include "skills/bombs/Bombs.h"
#include "skills/bombs/TimeBombController.h"

namespace Skelder {

namespace {

class BombLook : public GameBehaviour, public ITimeBomb, public IFrameObserver {
public:
  void OnBounce(int32_t, bool) override {}
  void OnExplode() override {
    constexpr float passed = 3;
    Vec3 place = _body ? _body->Position() : GetObject().Position();
    if (_body) GetWorld().Destroy(_body.Get());
    SceneObject& explosion = GetWorld().Service<TemplateLibrary>().Create("effects/Explosion", place, {});
    GetWorld().After(
        passed, [&explosion] { explosion.GetWorld().Destroy(&explosion); }, &explosion);
  }

protected:
  void ShowBody() {
    _body = &GetWorld().Create("Bomb", &GetObject());
    _body->SetLocalScale({1.2f, 1.2f, 1.2f});
    _body->Add<ModelRenderer>().SetModel(GetWorld().Service<Stage>().Models.Get("ItemBomb"));
  }
  Ref<SceneObject> _body;
};

// It lies at its target from the throw on, but is seen to fly there.
class TimeBombLook final : public BombLook {
public:
  void OnFrame() override {
    constexpr float flightSeconds = 0.5f, height = 3, turns = 540;
    if (!_body) return;
    const TimeBombProperties& bomb = Get<TimeBombController>()->NetworkTimeBombProperties();
    _seconds += GetWorld().Time.FrameSeconds;
    float left = std::max(0.f, 1 - _seconds / flightSeconds);
    Vec3 place = ToVector3(bomb.Origin - bomb.Target) * left;
    place.y = 4 * height * left * (1 - left);
    _body->SetLocalPosition(place);
    _body->SetLocalRotation(Quat::Euler({left * turns, 0, 0}));
  }

protected:
  void StartCallback() override {
    const auto& bomb = *Get<TimeBombController>();
    if (bomb.HasExploded()) return;
    _seconds = (Tick() - bomb.NetworkTimeBombProperties().SpawnTick).Seconds();
    ShowBody();
  }

private:
  float _seconds = 0;
};

class RollingBombLook final : public BombLook {
public:
  void OnFrame() override {
    constexpr float degreesAUnit = 160;
    if (!_body) return;
    const ProjectileProperties& bomb = Get<BombProjectileController>()->ProjectileProperties();
    _body->SetRotation(Quat::LookRotation(ToVector3(bomb.Dir)) *
                       Quat::Euler({bomb.Distance(Tick()) * degreesAUnit, 0, 0}));
  }

protected:
  void StartCallback() override {
    if (Get<BombProjectileController>()->IsEnabled()) ShowBody();
  }
};

}  // namespace

void ShowTimeBomb(SceneObject& bomb, const MatchOnScreen&) {
  bomb.Add<TimeBombLook>();
}

void ShowRollingBomb(SceneObject& bomb, const MatchOnScreen&) {
  bomb.Add<RollingBombLook>();
}

}  // namespace Skelder
