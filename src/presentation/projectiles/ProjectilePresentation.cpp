#include "presentation/projectiles/ProjectilePresentation.h"

#include "characters/PlayerController.h"
#include "core/GameConfig.h"
#include "engine/Template.h"
#include "engine/net/Network.h"
#include "presentation/projectiles/ProjectileRenderer.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

namespace {

const GameSkillsConfig& SkillsOf(const GameBehaviour& component) {
  return component.Core().Match.GameConfig->SkillsConfig;
}

class ProjectileRendererController final : public BaseRendererController<ProjectileRenderer>,
                                           public IProjectile {
public:
  void Setup() { Get<ProjectileController>()->AddStartHandler(Initialize()); }

  void OnClientHitTarget() override {
    if (Renderer()) Renderer()->Hide();
  }
  // A player who was hit shows the effect itself.
  void OnServerHitTarget(Vec3, uint32_t hitId) override {
    if (!Renderer()) return;
    SceneObject* hit = hitId ? Network::Of(GetWorld()).FindObject(hitId) : nullptr;
    if (hitId && !hit) return;
    if (hit && hit->Get<PlayerController>()) {
      Renderer()->Hide();
    } else {
      Renderer()->Miss(true);
    }
  }
  void OnServerMissedTarget() override {
    if (Renderer()) Renderer()->Miss(false);
  }
  void ServerOnHit(SceneObject&, SceneObject&, int32_t) override {}

protected:
  void OnInitialized() override {
    const auto& flight = *Get<ProjectileController>();
    const ProjectileProperties& shot = flight.ProjectileProperties();
    // It only flies on to its place of this step if nothing is in its way.
    const Vec3 place = flight.IsEnabled() ? ToVector3(shot.PositionAt(Tick())) : GetObject().Position();
    bool isKnown = SkillsOf(*this).HasSkillObject(shot.Category, shot.SubCategory);
    MakeRendererOf(shot.Category)
        .Setup(shot, place,
               isKnown ? SkillsOf(*this)
                             .GetSkillObject(shot.Category, shot.SubCategory)
                             .GetTierFromDamage(shot.Damage)
                       : 0);
  }

private:
  ProjectileRenderer& MakeRendererOf(SkillCategory category) {
    switch (category) {
      case SkillCategory::Spear:
        return MakeRenderer<"renderers/SpearProjectileRenderer">();
      case SkillCategory::Gun:
        return MakeRenderer<"renderers/ShotgunProjectileRenderer">();
      default:
        return MakeRenderer<"renderers/ArrowProjectileRenderer">();
    }
  }
};

class ProjectileSoundController final : public GameBehaviour, public IProjectile {
public:
  void OnClientHitTarget() override {}
  void OnServerHitTarget(Vec3, uint32_t) override { Play(SoundType::SkillActivate); }
  void OnServerMissedTarget() override { Play(SoundType::SkillProjectileMiss); }
  void ServerOnHit(SceneObject&, SceneObject&, int32_t) override {}

private:
  void Play(SoundType type) {
    const ProjectileProperties& shot = Get<ProjectileController>()->ProjectileProperties();
    const GameSkillsConfig& skills = SkillsOf(*this);
    if (skills.HasSkillObject(shot.Category, shot.SubCategory)) {
      SoundEvents::Play(skills.GetSkillObject(shot.Category, shot.SubCategory).GetSoundEvent(type),
                        GetObject());
    } else {
      LogError("SkillObject does not exists. Category " + std::string(NameOf(shot.Category)) +
               " SubCategory " + std::string(NameOf(shot.SubCategory)));
    }
  }
};

}  // namespace

void ShowProjectile(SceneObject& projectile, const MatchOnScreen&) {
  projectile.Add<ProjectileRendererController>().Setup();
  projectile.Add<ProjectileSoundController>();
}

void RegisterProjectilePresentation(ComponentRegistry& registry) {
  registry.Add<ProjectileRenderer>();
}

}  // namespace Skelder
