/*
 * Shows barrels and crates on screen. ShowBarrel and ShowCrate add a controller to the object and
 * set it up; the controller creates its renderer once it is initialized. From then on UpdateLoop
 * sets the opacity from what the main player can see, while events from the game trigger hits,
 * breaking and the look inside buildings. Events may come before the renderer exists, so each use
 * of it is checked.
 */
#include "presentation/placed/BreakablePresentation.h"

#include "characters/HealthController.h"
#include "characters/MainPlayerHolder.h"
#include "engine/CodeNeeds.h"
#include "engine/Tween.h"
#include "engine/net/Network.h"
#include "match/PlayerObservers.h"
#include "presentation/MatchPresentation.h"
#include "presentation/PassingEffect.h"
#include "presentation/placed/BreakableRenderers.h"
#include "presentation/placed/PlacedSounds.h"
#include "skills/placed/BarrelController.h"
#include "skills/placed/DestructibleBoxController.h"
#include "skills/placed/Placed.h"

namespace Skelder {

namespace {

const Needs<BarrelController, VisibilityController> barrelNeeds;
const Needs<DestructibleBoxController, HealthController, VisibilityController> crateNeeds;

class BarrelRendererController final : public BaseRendererController<BarrelRenderer>,
                                       public IGameUpdateObserver,
                                       public IBarrelDestroyObserver,
                                       public IBuilding {
public:
  void Setup(const MatchOnScreen& screen) {
    // Must be set before the start handler is added, because UpdateLoop uses it without a check.
    _visibilityHolder = &screen.MainPlayer.VisibilityHolder;
    Get<BarrelController>()->AddStartHandler(Initialize());
  }
  void OnEnterBuilding() override { SetInside(true); }
  void OnExitBuilding() override { SetInside(false); }
  void OnBarrelDestroyed() override {
    // The barrel swells to 1.5 for 0.1 seconds, then shrinks to nothing in another 0.1.
    NewSequence(GetObject())
        .Append(ScaleTo(GetObject(), {1.5f, 1.5f, 1.5f}, 0.1).SetEase(Ease::OutExpo))
        .Append(ScaleTo(GetObject(), {}, 0.1).SetEase(Ease::InExpo));
    if (Renderer()) ShowPassingEffect(GetWorld(), Renderer()->BreakEffect(), GetObject().Position());
    PlayConsumable(*this, SkillSubCategory::Barrel, SoundType::SkillDestroyed);
  }

protected:
  void OnInitialized() override {
    MakeRenderer<"renderers/BarrelRenderer">();
    // Applies a state that OnEnterBuilding may have stored while there was no renderer.
    SetInside(_insideBuild);
  }
  void UpdateLoop() override {
    if (!_visibilityHolder->Behaviour() || !Renderer()) return;
    const float opacity = Opacity();
    // The opacity is passed on only when it changes. _currentOpacity starts at -1, which Opacity()
    // never returns, so the first value always gets through.
    if (std::exchange(_currentOpacity, opacity) != opacity) Renderer()->SetOpacity(opacity);
  }

private:
  void SetInside(bool inside) {
    _insideBuild = inside;
    if (Renderer()) Renderer()->SetXRay(!inside);
  }
  // A player who hides in a barrel always sees it.
  float Opacity() const {
    const auto* owner =
        Network::Of(GetWorld()).Find<VisibilityController>(Get<BarrelController>()->GetOwnerId());
    // This comes before the status, so the owner gets 1 even where the status would give 0.5 or 0.
    if (_visibilityHolder->IsSame(owner)) return 1;
    switch (_visibilityHolder->Status(*Get<VisibilityController>())) {
      case VisibilityStatus::Visible:
        return 1;
      case VisibilityStatus::PartiallyVisible:
        return 0.5f;
      default:
        return 0;
    }
  }

  const GameVisibilityHolder* _visibilityHolder = nullptr;
  float _currentOpacity = -1;
  bool _insideBuild = false;
};

class DestructibleBoxRendererController final : public BaseRendererController<DestructibleBoxRenderer>,
                                                public HealthObserver,
                                                public IGameUpdateObserver {
public:
  void Setup(const MatchOnScreen& screen) {
    _visibilityHolder = &screen.MainPlayer.VisibilityHolder;
    Get<DestructibleBoxController>()->AddStartHandler(Initialize());
  }
  void OnTookDamage(int32_t, int32_t, ChangeHealthOrigin) override {
    // Once the box is dead, hits are no longer shown, and Burst shows its end.
    if (Renderer() && !Get<HealthController>()->IsDead()) Renderer()->OnHit();
  }
  // Which of these two functions is called depends on the size of the match's teams.
  void OnGround(SceneObject*) override { Burst(); }
  void OnDied(SceneObject*) override { Burst(); }

protected:
  void OnInitialized() override { MakeRenderer<"renderers/DestructibleBoxRenderer">(); }
  void UpdateLoop() override {
    // Unlike a barrel, a crate is either fully shown or hidden.
    if (Renderer()) Renderer()->SetOpacity(_visibilityHolder->CanSee(*Get<VisibilityController>()) ? 1 : 0);
  }

private:
  void Burst() {
    // The renderer is checked first, so a call without one doesn't use up the single burst. After
    // that, a second event has no effect.
    if (!Renderer() || std::exchange(_hasBurst, true)) return;
    Renderer()->OnDestroyBox();
  }

  const GameVisibilityHolder* _visibilityHolder = nullptr;
  bool _hasBurst = false;
};

}  // namespace

void ShowBarrel(SceneObject& barrel, const MatchOnScreen& screen) {
  barrel.Add<BarrelRendererController>().Setup(screen);
}
void ShowCrate(SceneObject& crate, const MatchOnScreen& screen) {
  crate.Add<DestructibleBoxRendererController>().Setup(screen);
}

void RegisterBreakablePresentation(ComponentRegistry& registry) {
  registry.Add<BarrelRenderer>();
  registry.Add<DestructibleBoxRenderer>();
}

}  // namespace Skelder
