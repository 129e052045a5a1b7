#include "presentation/placed/PlacedLook.h"

#include "characters/Health.h"
#include "characters/MainPlayerHolder.h"
#include "core/GameBehaviour.h"
#include "engine/Template.h"
#include "engine/view/Stage.h"
#include "match/PlayerObservers.h"
#include "net/NetworkProximityController.h"
#include "presentation/MatchPresentation.h"
#include "presentation/PassingEffect.h"
#include "presentation/placed/PlacedSounds.h"
#include "skills/placed/Placed.h"

namespace Skelder {

namespace {

// A model that goes up in dust when its object breaks.
class PlacedLook final : public GameBehaviour,
                         public INetworkProximityRenderer,
                         public IBuilding,
                         public HealthObserver,
                         public IBarrelDestroyObserver,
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

private:
  void Break(const char* effect) {
    if (!_body) return;
    ShowPassingEffect(GetWorld(), effect, GetObject().Position());
    GetWorld().Destroy(std::exchange(_body, nullptr).Get());
    PlayConsumable(*this, _kind, SoundType::SkillDestroyed);
  }

  MainPlayerHolder* _mainPlayer = nullptr;
  Ref<SceneObject> _body;
  SkillSubCategory _kind = SkillSubCategory::None;
  bool _isNear = true, _isUnderRoof = false;
};

}  // namespace

void ShowBarrel(SceneObject& barrel, const MatchOnScreen& screen) {
  barrel.Add<PlacedLook>().Setup(screen, "Barrel", 1.6f, SkillSubCategory::Barrel);
}
void ShowCrate(SceneObject& crate, const MatchOnScreen& screen) {
  crate.Add<PlacedLook>().Setup(screen, "Crate", 1.45f);
}

}  // namespace Skelder
