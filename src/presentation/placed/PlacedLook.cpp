#include "presentation/placed/PlacedLook.h"

#include <array>

#include "characters/Health.h"
#include "characters/MainPlayerHolder.h"
#include "core/GameBehaviour.h"
#include "core/GameConfig.h"
#include "engine/Template.h"
#include "engine/view/Stage.h"
#include "match/PlayerObservers.h"
#include "net/NetworkProximityController.h"
#include "presentation/MatchPresentation.h"
#include "presentation/PassingEffect.h"
#include "presentation/sound/SoundsManager.h"
#include "skills/placed/Placed.h"
#include "skills/placed/TrapController.h"

namespace Skelder {

namespace {

// As content says for that consumable; an egg is a special and tells its own.
void PlaySound(GameBehaviour& placed, SkillSubCategory kind, SoundType type) {
  const GameSkillsConfig& skills = placed.Core().Match.GameConfig->SkillsConfig;
  if (skills.HasSkillObject(SkillCategory::Consumable, kind))
    SoundEvents::Play(skills.GetSkillObject(SkillCategory::Consumable, kind).GetSoundEvent(type),
                      placed.GetObject());
}

// A model that goes up in dust when its object breaks.
class PlacedLook final : public GameBehaviour,
                         public INetworkProximityRenderer,
                         public IBuilding,
                         public HealthObserver,
                         public IBarrelDestroyObserver,
                         public IEggLandmineObserver,
                         public IFrameObserver {
public:
  void Setup(const MatchOnScreen& screen, const char* model, float size,
             SkillSubCategory kind = SkillSubCategory::None) {
    _mainPlayer = &screen.MainPlayer;
    _kind = kind;
    _body = &GetWorld().Create(model, &GetObject());
    _body->SetLocalScale({size, size, size});
    _body->Add<ModelRenderer>().SetModel(GetWorld().Service<Stage>().Models.Get(model));
  }
  void OnSetLocalVisibility(bool visible) override { _isNear = visible; }
  void OnEnterBuilding() override { _isUnderRoof = true; }
  void OnExitBuilding() override { _isUnderRoof = false; }
  // Bushes and houses hide it as they hide players.
  void OnFrame() override {
    if (_body)
      _body->SetActive(_isNear && !_isUnderRoof &&
                       _mainPlayer->VisibilityHolder.CanSee(*Get<VisibilityController>()));
  }
  void OnGround(SceneObject*) override { Break("effects/Poof"); }
  void OnDied(SceneObject*) override { Break("effects/Poof"); }
  void OnBarrelDestroyed() override { Break("effects/Poof"); }
  void OnActivate(bool isAlly) override { Break(isAlly ? "effects/Heal" : "effects/Hit"); }

private:
  void Break(const char* effect) {
    if (!_body) return;
    ShowPassingEffect(GetWorld(), effect, GetObject().Position());
    GetWorld().Destroy(std::exchange(_body, nullptr).Get());
    PlaySound(*this, _kind, SoundType::SkillDestroyed);
  }

  MainPlayerHolder* _mainPlayer = nullptr;
  Ref<SceneObject> _body;
  SkillSubCategory _kind = SkillSubCategory::None;
  bool _isNear = true, _isUnderRoof = false;
};

// A ring of teeth that rises as the trap closes.
class TrapLook final : public GameBehaviour,
                       public INetworkProximityRenderer,
                       public ITrap,
                       public IFrameObserver {
public:
  void OnSetLocalVisibility(bool visible) override { _isNear = visible; }
  void ActivateTrap(Vec3 position) override {
    ShowPassingEffect(GetWorld(), "effects/Hit", position);
    PlaySound(*this, SkillSubCategory::Trap, SoundType::SkillActivate);
  }
  void OnFrame() override {
    constexpr float radius = 0.7f, lying = 80;
    const float closed = Get<TrapController>()->CooldownInflictDamage();
    for (size_t i = 0; i < _teeth.size(); i++) {
      if (!_teeth[i]) continue;
      _teeth[i]->SetActive(_isNear);
      Quat around = Quat::Euler({0, 360 * static_cast<float>(i) / static_cast<float>(_teeth.size()), 0});
      _teeth[i]->SetLocalPosition(around * Vec3{0, 0.05f, radius * (1 - closed / 2)});
      _teeth[i]->SetLocalRotation(around * Quat::Euler({lying * (1 - closed) - lying / 4, 0, 0}));
    }
  }

protected:
  void StartCallback() override {
    for (auto& tooth : _teeth) {
      tooth = &GetWorld().Create("Tooth", &GetObject());
      tooth->Add<ModelRenderer>().SetModel(GetWorld().Service<Stage>().Models.Get("TrapTooth"));
    }
  }

private:
  std::array<Ref<SceneObject>, 8> _teeth;
  bool _isNear = true;  // in a match inside the client, enemies' traps are there too
};

}  // namespace

void ShowBarrel(SceneObject& barrel, const MatchOnScreen& screen) {
  barrel.Add<PlacedLook>().Setup(screen, "Barrel", 1.6f, SkillSubCategory::Barrel);
}
void ShowCrate(SceneObject& crate, const MatchOnScreen& screen) {
  crate.Add<PlacedLook>().Setup(screen, "Crate", 1.45f, SkillSubCategory::DestructibleBox);
}
void ShowTrap(SceneObject& trap, const MatchOnScreen&) {
  trap.Add<TrapLook>();
}
void ShowEgg(SceneObject& egg, const MatchOnScreen& screen) {
  egg.Add<PlacedLook>().Setup(screen, "Egg", 1);
}

}  // namespace Skelder
