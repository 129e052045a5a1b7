#include "presentation/bombs/BombPresentation.h"

#include "characters/MainPlayerHolder.h"
#include "match/BiomeManager.h"
#include "presentation/MatchPresentation.h"
#include "presentation/PassingEffect.h"
#include "presentation/bombs/BombRenderers.h"
#include "presentation/bombs/Explosion.h"
#include "presentation/sound/SoundsManager.h"
#include "skills/bombs/BombProjectileController.h"
#include "skills/bombs/Bombs.h"
#include "skills/bombs/BoomerangController.h"
#include "skills/bombs/FireAreaDamageController.h"
#include "skills/bombs/TimeBombController.h"

namespace Skelder {

namespace {

// All bombs sound like those of the main player, so that each kind has one sound. If the main player has
// none, the usual sounds are played.
class BombSoundController : public GameBehaviour {
public:
  void Setup(const MatchOnScreen& screen) { _listener = &screen.MainPlayer.InventoryHolder; }

protected:
  explicit BombSoundController(const char* kind) : _kind(kind) {}
  void Play(SoundType type) {
    SoundEvent event = _listener->GetSoundEvent(SkillCategory::Bomb, type);
    if (!event.IsValid()) event.Name = std::string(NameOf(type)) + "_" + _kind;
    SoundEvents::Play(event, GetObject());
  }
  void PlayExplosion(SkillRarity rarity) {
    const bool isUnique = rarity == SkillRarity::Unique;
    if (Core().BiomeManager->GetBiome(GetObject().Position()).Type == BiomeType::Water)
      Play(isUnique ? SoundType::SkillActivateWaterUnique : SoundType::SkillBombWaterActivate);
    Play(isUnique ? SoundType::SkillActivateUnique : SoundType::SkillActivate);
  }

private:
  const GameInventoryHolder* _listener = nullptr;
  const char* _kind;
};

// Thrown bombs

class TimeBombRendererController final : public BaseRendererController<TimeBombRenderer>,
                                         public ITimeBomb,
                                         public IGameUpdateObserver {
public:
  void Setup(const MatchOnScreen& screen) {
    _mainPlayer = &screen.MainPlayer;
    Get<TimeBombController>()->AddStartHandler(Initialize());
  }
  void OnBounce(int32_t, bool) override {}
  void OnExplode() override {
    if (IsEnabled())
      ShowExplosion(*this, Bomb().Damage, Bomb().HasSlow && Renderer() ? Renderer()->SlowEffect() : "");
    if (const auto* renderer = Release()) GetWorld().Destroy(&renderer->GetObject());
  }

protected:
  void OnInitialized() override {
    if (Get<TimeBombController>()->HasExploded()) return;
    MakeRenderer<"renderers/TimeBombRenderer">().Setup(Bomb());
    UpdateLoop();
  }
  void UpdateLoop() override {
    if (!Renderer()) return;
    const Ticks fuse = Bomb().ExplosionTick - Bomb().SpawnTick;
    const float burnt = fuse > Ticks(0) ? Clamp01((Tick() - Bomb().SpawnTick).Seconds() / fuse.Seconds()) : 1;
    const auto* viewer = _mainPlayer->Behaviour();
    Renderer()->Show(burnt, viewer && Bomb().IsFriend(viewer->GetObject()));
  }

private:
  const TimeBombProperties& Bomb() const { return Get<TimeBombController>()->NetworkTimeBombProperties(); }

  MainPlayerHolder* _mainPlayer = nullptr;
};

class TimeBombSoundController final : public BombSoundController, public ITimeBomb {
public:
  TimeBombSoundController() : BombSoundController("Bomb") {}
  void OnBounce(int32_t numBounce, bool isWater) override {
    if (numBounce == 0) Play(SoundType::SkillTimer);
    Play(isWater ? SoundType::SkillBombWaterBounce : SoundType::SkillBombBounce);
  }
  void OnExplode() override { PlayExplosion(Get<TimeBombController>()->NetworkTimeBombProperties().Rarity); }
};

// Rolling bombs

class BombProjectileRendererController final : public BaseRendererController<BombProjectileRenderer>,
                                               public IProjectile,
                                               public ITimeBomb {
public:
  void Setup() { Get<BombProjectileController>()->AddStartHandler(Initialize()); }
  void OnClientHitTarget() override {
    OnceShown([this] { Renderer()->Hide(); });
  }
  void OnServerHitTarget(Vec3 position, uint32_t) override {
    OnceShown([this, position] {
      if (IsEnabled()) Renderer()->ShowHitTargetEffect(position);
    });
  }
  void OnServerMissedTarget() override { OnClientHitTarget(); }
  void ServerOnHit(SceneObject&, SceneObject&, int32_t) override {}
  void OnBounce(int32_t, bool) override {}
  void OnExplode() override {
    OnceShown([this] {
      if (IsEnabled()) ShowExplosion(*this, Bomb().Damage);
    });
  }

protected:
  void OnInitialized() override {
    MakeRenderer<"renderers/BombProjectileRenderer">().Setup(Bomb());
    if (!Get<BombProjectileController>()->IsEnabled()) Renderer()->Hide();
  }

private:
  const ProjectileProperties& Bomb() const { return Get<BombProjectileController>()->ProjectileProperties(); }
};

class BombProjectileSoundController final : public BombSoundController,
                                            public IProjectile,
                                            public ITimeBomb,
                                            public IGameFixedUpdateObserver {
public:
  BombProjectileSoundController() : BombSoundController("BombRoll") {}
  void OnClientHitTarget() override {}
  void OnServerHitTarget(Vec3, uint32_t) override {}
  void OnServerMissedTarget() override {}
  void ServerOnHit(SceneObject&, SceneObject&, int32_t) override {}
  void OnBounce(int32_t, bool) override {}
  void OnExplode() override {
    _isRolling = false;
    Play(SoundType::SkillBombRollLoopStop);
    PlayExplosion(Get<BombProjectileController>()->ProjectileProperties().Rarity);
  }

protected:
  void StartCallback() override {
    _lastPosition = GetObject().Position();
    _isRolling = Get<BombProjectileController>()->IsEnabled();
    if (!_isRolling) return;
    Play(SoundType::SkillTimer);
    Play(SoundType::SkillBombRollLoopPlay);
  }
  void FixedUpdateLoop() override {
    constexpr float resting = 0.001f;
    if (!_isRolling || !Get<BombProjectileController>()->ProjectileProperties().HasBegun(Tick() - Ticks(1)))
      return;
    const Vec3 place = GetObject().Position();
    if ((place - std::exchange(_lastPosition, place)).SqrLength() >= resting) return;
    _isRolling = false;
    Play(SoundType::SkillBombRollStop);
    Play(SoundType::SkillBombRollLoopStop);
  }

private:
  Vec3 _lastPosition;
  bool _isRolling = false;
};

// Boomerangs and burning ground

class BoomerangRendererController final : public BaseRendererController<BoomerangRenderer>,
                                          public IProjectile {
public:
  void Setup() { Get<BoomerangController>()->AddStartHandler(Initialize()); }
  void OnClientHitTarget() override {}
  // Players show it themselves when they are hit.
  void OnServerHitTarget(Vec3 position, uint32_t) override {
    if (IsEnabled() && Renderer()) Renderer()->ShowHitTargetEffect(position);
  }
  void OnServerMissedTarget() override {}
  void ServerOnHit(SceneObject&, SceneObject&, int32_t) override {}

protected:
  void OnInitialized() override {
    MakeRenderer<"renderers/BoomerangRenderer">().Setup(Get<BoomerangController>()->BoomerangProperties());
  }
};

class FireAreaRendererController final : public BaseRendererController<FireAreaRenderer>,
                                         public IGameUpdateObserver {
public:
  void Setup(const MatchOnScreen& screen) {
    _mainPlayer = &screen.MainPlayer;
    Get<FireAreaDamageController>()->AddStartHandler(Initialize());
  }

protected:
  void OnInitialized() override {
    const auto& fire = Get<FireAreaDamageController>()->NetworkFireProperties();
    const PlayerController* own = _mainPlayer->Behaviour();
    MakeRenderer<"renderers/FireAreaRenderer">().SetupFire(fire.Radius,
                                                           own && own->NetId() == fire.PlayerAttackerId);
  }
  void UpdateLoop() override {
    if (Renderer() && !Get<FireAreaDamageController>()->IsFiring()) Release()->StopFiring();
  }

private:
  MainPlayerHolder* _mainPlayer = nullptr;
};

}  // namespace

void ShowTimeBomb(SceneObject& bomb, const MatchOnScreen& screen) {
  bomb.Add<TimeBombRendererController>().Setup(screen);
  bomb.Add<TimeBombSoundController>().Setup(screen);
}
void ShowRollingBomb(SceneObject& bomb, const MatchOnScreen& screen) {
  bomb.Add<BombProjectileRendererController>().Setup();
  bomb.Add<BombProjectileSoundController>().Setup(screen);
}
void ShowBoomerang(SceneObject& boomerang, const MatchOnScreen&) {
  boomerang.Add<BoomerangRendererController>().Setup();
}
void ShowFireArea(SceneObject& fire, const MatchOnScreen& screen) {
  fire.Add<FireAreaRendererController>().Setup(screen);
}

void RegisterBombPresentation(ComponentRegistry& registry) {
  registry.Add<VFX_KozzuBombBounce>();
  registry.Add<TimeBombRenderer>();
  registry.Add<BombProjectileRenderer>();
  registry.Add<BoomerangRenderer>();
  registry.Add<FireAreaRenderer>();
}

}  // namespace Skelder
