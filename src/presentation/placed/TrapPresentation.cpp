#include "presentation/placed/TrapPresentation.h"

#include "characters/MainPlayerHolder.h"
#include "match/MatchRefereeHolder.h"
#include "presentation/MatchPresentation.h"
#include "presentation/placed/PlacedSounds.h"
#include "presentation/placed/TrapRenderers.h"
#include "skills/placed/EggLandmineController.h"
#include "skills/placed/Placed.h"
#include "skills/placed/TrapController.h"

namespace Skelder {

namespace {

class TrapRendererController final : public BaseRendererController<TrapRenderer>,
                                     public ITrap,
                                     public IGameUpdateObserver {
public:
  void Setup() { Get<TrapController>()->AddStartHandler(Initialize()); }
  void ActivateTrap(Vec3 position) override {
    OnceShown([this, position] { Renderer()->CloseTrapAnimated(position); });
  }

protected:
  void OnInitialized() override {
    const auto& trap = *Get<TrapController>();
    MakeRenderer<"renderers/TrapRenderer">();
    if (trap.IsClosed()) return Renderer()->CloseTrapAnimated(GetObject().Position());
    // Enemies only see a trap when somebody has stepped into it, and then it closes at once.
    if (trap.CooldownInflictDamage() == 0) Renderer()->OpenTrapAnimated();
  }
  void UpdateLoop() override { Renderer()->SetupFillFactor(Get<TrapController>()->CooldownInflictDamage()); }
};

// Also plays the sound of a trap that closed before it came near.
class TrapSoundController final : public GameBehaviour, public ITrap {
public:
  void Setup() {
    Get<TrapController>()->AddStartHandler([self = Ref(this)](SceneObject&) {
      if (self && self->Get<TrapController>()->IsClosed()) self->Snap();
    });
  }
  void ActivateTrap(Vec3) override { Snap(); }

private:
  void Snap() {
    if (!std::exchange(_hasSnapped, true))
      PlayConsumable(*this, SkillSubCategory::Trap, SoundType::SkillActivate);
  }
  bool _hasSnapped = false;
};

// The owner's team always sees an egg. Bushes and houses hide it from others like a player.
class EggLandmineRendererController final : public BaseRendererController<EggLandmineRenderer>,
                                            public IEggLandmineObserver,
                                            public IGameUpdateObserver {
public:
  void Setup(const MatchOnScreen& screen) {
    _mainPlayer = &screen.MainPlayer;
    Get<EggLandmineController>()->AddStartHandler(Initialize());
  }
  void OnActivate(bool isAlly) override {
    OnceShown([this, isAlly] {
      Renderer()->ScaleDownTween();
      if (!isAlly && IsEnabled()) Renderer()->Explode();
    });
  }

protected:
  void OnInitialized() override {
    MakeRenderer<"renderers/EggLandmineRenderer">();
    UpdateLoop();
  }
  void UpdateLoop() override {
    const PlayerController* main = _mainPlayer->Behaviour();
    if (!main) return;
    const bool isAlly =
        Core().Match.RefereeHolder->IsSameTeam(main->NetId(), Get<EggLandmineController>()->GetOwnerId());
    Renderer()->SetColor(isAlly);
    Renderer()->SetOpacity(
        isAlly || _mainPlayer->VisibilityHolder.CanSee(*Get<VisibilityController>()) ? 1.f : 0.f);
  }

private:
  MainPlayerHolder* _mainPlayer = nullptr;
};

// Sounds like a trap.
class EggLandmineSoundController final : public GameBehaviour, public IEggLandmineObserver {
public:
  void OnActivate(bool) override { PlayConsumable(*this, SkillSubCategory::Trap, SoundType::SkillActivate); }
};

}  // namespace

void ShowTrap(SceneObject& trap, const MatchOnScreen&) {
  trap.Add<TrapRendererController>().Setup();
  trap.Add<TrapSoundController>().Setup();
}
void ShowEgg(SceneObject& egg, const MatchOnScreen& screen) {
  egg.Add<EggLandmineRendererController>().Setup(screen);
  egg.Add<EggLandmineSoundController>();
}

void RegisterTrapPresentation(ComponentRegistry& registry) {
  registry.Add<TrapRenderer>();
  registry.Add<EggLandmineRenderer>();
}

}  // namespace Skelder
