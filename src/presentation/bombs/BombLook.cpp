#include "presentation/bombs/BombLook.h"

#include <algorithm>
#include <cmath>

#include "characters/MainPlayerHolder.h"
#include "core/GameConfig.h"
#include "engine/Template.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/Stage.h"
#include "presentation/MatchPresentation.h"
#include "presentation/PassingEffect.h"
#include "presentation/aims/CircleRenderer.h"
#include "presentation/camera/GameplayCameraController.h"
#include "presentation/sound/SoundsManager.h"
#include "skills/bombs/BombProjectileController.h"
#include "skills/bombs/Bombs.h"
#include "skills/bombs/TimeBombController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

namespace {

class BombLook : public GameBehaviour, public ITimeBomb, public IFrameObserver {
public:
  void OnBounce(int32_t, bool) override {}
  void OnExplode() override {
    ShowPassingEffect(GetWorld(), "effects/Explosion", _body ? _body->Position() : GetObject().Position());
    if (_body) GetWorld().Destroy(_body.Get());
    const auto [throwerId, damage] = ThrowerAndDamage();
    if (auto* camera = GetWorld().FindFirst<GameplayCameraController>())
      camera->OnExplosion(GetObject().Position(), damage);
    // Each animal's bombs have their own sound.
    const auto* thrower = Network::Of(GetWorld()).Find<GameInventoryController>(throwerId);
    if (thrower)
      SoundEvents::Play(thrower->GetSoundEvent(SkillCategory::Bomb, SoundType::SkillActivate), GetObject());
  }

protected:
  virtual std::pair<NetId, int16_t> ThrowerAndDamage() const = 0;
  // It looks as it did in the thrower's hand.
  void ShowBody(SkillSubCategory kind, SkillRarity rarity) {
    const GameSkillsConfig& skills = Core().Match.GameConfig->SkillsConfig;
    std::string model = skills.HasSkillObject(SkillCategory::Bomb, kind)
                            ? skills.GetSkillObject(SkillCategory::Bomb, kind).GetPrefabFromRarity(rarity)
                            : "models/Bomb";
    _body = MakeShown(GetWorld(), model, &GetObject());
    if (_body) _body->SetLocalScale({1.5f, 1.5f, 1.5f});
  }
  Ref<SceneObject> _body;
};

// It lies at its target from the throw on, but is seen to fly there. A circle shows how far it reaches, and
// fills as its fuse burns down.
class TimeBombLook final : public BombLook {
public:
  void Setup(MainPlayerHolder& mainPlayer) { _mainPlayer = &mainPlayer; }
  void OnExplode() override {
    BombLook::OnExplode();
    if (_circle) GetWorld().Destroy(&std::exchange(_circle, nullptr)->GetObject());
  }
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
    ShowDanger(bomb);
  }

protected:
  std::pair<NetId, int16_t> ThrowerAndDamage() const override {
    const auto& bomb = Get<TimeBombController>()->NetworkTimeBombProperties();
    return {bomb.PlayerNetId, bomb.Damage};
  }
  void StartCallback() override {
    const auto& bomb = *Get<TimeBombController>();
    if (bomb.HasExploded()) return;
    _seconds = (Tick() - bomb.NetworkTimeBombProperties().SpawnTick).Seconds();
    ShowBody(bomb.NetworkTimeBombProperties().SubCategory, bomb.NetworkTimeBombProperties().Rarity);
    constexpr float border = 0.1f, aboveGround = 0.01f;
    SceneObject& circle = GetWorld().Create("Circle", &GetObject());
    circle.SetLocalPosition({0, aboveGround, 0});
    _circle = &circle.Add<CircleRenderer>();
    _circle->SetupCircleSize(bomb.NetworkTimeBombProperties().Radius, border);
  }

private:
  // White for friends. The fill goes from yellow to red with the damage.
  void ShowDanger(const TimeBombProperties& bomb) {
    constexpr float harmless = 200, deadly = 500;
    const auto* viewer = _mainPlayer->Behaviour();
    if (!_circle || !viewer) return;
    const float burnt = static_cast<float>((Tick() - bomb.SpawnTick).Count) /
                        static_cast<float>((bomb.ExplosionTick - bomb.SpawnTick).Count);
    const float danger = Clamp01((static_cast<float>(bomb.Damage) - harmless) / (deadly - harmless));
    const float other = bomb.IsFriend(viewer->GetObject()) ? 1.f : 0.f;
    _circle->SetupFillFactor(burnt);
    _circle->SetupCircleColor({1, 0.92f * (1 - danger), 0, 0.7f * burnt * burnt},
                              {1, other, other, (0.75f * burnt + 0.25f) / 2});
  }

  MainPlayerHolder* _mainPlayer = nullptr;
  Ref<CircleRenderer> _circle;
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
  std::pair<NetId, int16_t> ThrowerAndDamage() const override {
    const auto& bomb = Get<BombProjectileController>()->ProjectileProperties();
    return {bomb.PlayerNetId, bomb.Damage};
  }
  void StartCallback() override {
    const auto& bomb = *Get<BombProjectileController>();
    if (bomb.IsEnabled())
      ShowBody(bomb.ProjectileProperties().SubCategory, bomb.ProjectileProperties().Rarity);
  }
};

class BoomerangLook final : public GameBehaviour, public IFrameObserver {
public:
  void OnFrame() override {
    constexpr float degreesASecond = 900;
    if (!_body) return;
    _turned += degreesASecond * GetWorld().Time.FrameSeconds;
    _body->SetLocalRotation(Quat::Euler({0, _turned, 0}));
  }

protected:
  void StartCallback() override {
    constexpr float height = 1;
    _body = &GetWorld().Create("Boomerang", &GetObject());
    _body->Add<ModelRenderer>().SetModel(GetWorld().Service<Stage>().Models.Get("Boomerang"));
    Vec3 place = GetObject().Position();
    _body->SetPosition({place.x, height, place.z});
  }

private:
  Ref<SceneObject> _body;
  float _turned = 0;
};

// Flames all over the area, until it has burnt down.
class FireAreaLook final : public GameBehaviour, public IFrameObserver {
public:
  void OnFrame() override {
    if (_flames.empty() || Get<FireAreaDamageController>()->IsFiring()) return;
    for (const auto& flame : std::exchange(_flames, {}))
      if (flame) flame->Stop();
  }

protected:
  void StartCallback() override {
    constexpr int count = 9;
    const float radius = Get<FireAreaDamageController>()->NetworkFireProperties().Radius;
    for (int i = 0; i < count; i++) {
      float away = radius * std::sqrt((static_cast<float>(i) + 0.3f) / count);
      Vec3 place = Quat::Euler({0, 137.5f * static_cast<float>(i), 0}) * Vec3{0, 0, away};
      SceneObject& flame = GetWorld().Service<TemplateLibrary>().Create("effects/Fire", &GetObject());
      flame.SetLocalPosition(place);
      _flames.push_back(flame.Get<ParticleSystem>());
    }
  }

private:
  std::vector<Ref<ParticleSystem>> _flames;
};

}  // namespace

void ShowTimeBomb(SceneObject& bomb, const MatchOnScreen& screen) {
  bomb.Add<TimeBombLook>().Setup(screen.MainPlayer);
}

void ShowRollingBomb(SceneObject& bomb, const MatchOnScreen&) {
  bomb.Add<RollingBombLook>();
}
void ShowBoomerang(SceneObject& boomerang, const MatchOnScreen&) {
  boomerang.Add<BoomerangLook>();
}
void ShowFireArea(SceneObject& fire, const MatchOnScreen&) {
  fire.Add<FireAreaLook>();
}

}  // namespace Skelder
