#include "presentation/bombs/BombLook.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "core/GameConfig.h"
#include "engine/Template.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/Stage.h"
#include "presentation/PassingEffect.h"
#include "presentation/bombs/TimeBombRing.h"
#include "presentation/camera/GameplayCameraController.h"
#include "presentation/sound/SoundsManager.h"
#include "skills/bombs/BombProjectileController.h"
#include "skills/bombs/Bombs.h"
#include "skills/bombs/TimeBombController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

namespace {

// A strong bomb makes a larger one. Whoever sees it feels it.
void ShowExplosion(World& world, Vec3 place, int damage) {
  constexpr int strongFrom = 201;
  constexpr float larger = 1.5f;
  SceneObject* effect = ShowPassingEffect(world, "effects/Explosion", place);
  if (effect && damage >= strongFrom)
    effect->EachInChildren<ParticleSystem>([](ParticleSystem& part) { part.SizeMultiplier = larger; });
  auto* stage = world.FindService<Stage>();
  Camera* camera = stage ? stage->MainCamera() : nullptr;
  if (auto* eye = camera ? camera->Get<GameplayCameraController>() : nullptr) eye->OnExplosion(place, damage);
}

class BombLook : public GameBehaviour, public ITimeBomb, public IFrameObserver {
public:
  void OnBounce(int32_t, bool) override {}
  void OnExplode() override {
    ShowExplosion(GetWorld(), _body ? _body->Position() : GetObject().Position(), Damage());
    if (_body) GetWorld().Destroy(_body.Get());
    // Each animal's bombs have their own sound.
    const auto* thrower = Network::Of(GetWorld()).Find<GameInventoryController>(Thrower());
    if (thrower)
      SoundEvents::Play(thrower->GetSoundEvent(SkillCategory::Bomb, SoundType::SkillActivate), GetObject());
  }

protected:
  virtual NetId Thrower() const = 0;
  virtual int Damage() const = 0;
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

// It lies at its target from the throw on, but is seen to fly there, and to bounce on the way.
class TimeBombLook final : public BombLook {
public:
  void OnFrame() override {
    // Where it touches the ground, as shares of its way
    constexpr std::array<float, 5> touches = {0, 0.6f, 0.8f, 0.9f, 1};
    constexpr float height = 4, turns = 540;
    if (!_body) return;
    const TimeBombProperties& bomb = Get<TimeBombController>()->NetworkTimeBombProperties();
    _seconds += GetWorld().Time.FrameSeconds;
    const float fuse = (bomb.ExplosionTick - bomb.SpawnTick).Seconds();
    const float left = fuse > 0 ? std::pow(Clamp01(1 - _seconds / fuse), 2.f) : 0;  // fast at first
    size_t next = 1;
    while (next + 1 < touches.size() && touches[next] <= 1 - left) next++;
    const float length = touches[next] - touches[next - 1], along = (1 - left - touches[next - 1]) / length;
    Vec3 place = ToVector3(bomb.Origin - bomb.Target) * left;
    place.y = 4 * height * length * along * (1 - along);
    _body->SetLocalPosition(place);
    _body->SetLocalRotation(Quat::Euler({left * turns, 0, 0}));
  }

protected:
  NetId Thrower() const override { return Get<TimeBombController>()->GetOwnerId(); }
  int Damage() const override { return Get<TimeBombController>()->NetworkTimeBombProperties().Damage; }
  void StartCallback() override {
    const auto& bomb = *Get<TimeBombController>();
    if (bomb.HasExploded()) return;
    _seconds = (Tick() - bomb.NetworkTimeBombProperties().SpawnTick).Seconds();
    ShowBody(bomb.NetworkTimeBombProperties().SubCategory, bomb.NetworkTimeBombProperties().Rarity);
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
  NetId Thrower() const override {
    return Get<BombProjectileController>()->ProjectileProperties().PlayerNetId;
  }
  int Damage() const override { return Get<BombProjectileController>()->ProjectileProperties().Damage; }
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
  bomb.Add<TimeBombLook>();
  ShowRing(bomb, screen);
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
