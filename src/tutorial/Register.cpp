/*
 * Makes the tutorial's components and screens known to the game. The Onboarding screen loads a
 * local match and then opens Gameplay with it. The Gameplay entry made here builds the match
 * screen and, depending on the match type, adds the ruler of the lesson or of the tips to its
 * view. Both meet in the same factory, so Gameplay must be registered by the time the loaded match
 * arrives.
 */
#include "tutorial/Register.h"

#include "engine/canvas/CanvasSystem.h"
#include "screens/Matches.h"
#include "screens/Menus.h"
#include "tutorial/HoldDeviceLikeThisView.h"
#include "tutorial/OnboardingProgressionRuler.h"
#include "tutorial/OnboardingSelectCharacterViewController.h"
#include "tutorial/TutorialContextualTipRuler.h"

namespace Skelder {

namespace {

// Only the loading screen is visible meanwhile. The match of the lesson opens as soon as it is loaded.
class OnboardingStart final : public SceneViewController {
public:
  explicit OnboardingStart(const ViewControllerFactory& screens) : _screens(screens) {}
  void PresentImplementation() override { Present(); }
  void DismissImplementation() override {}
  void OnBackPressedImplementation() override {}
  void Dismiss() override {}
  void Destroy() override {}
  Skelder::View* View() const override { return nullptr; }

protected:
  void Present() override {
    _screens.Shared.Analytics.OneTimeEvent("LoadSceneAsync_Start");
    const auto loaded = [&screens = _screens] {
      screens.Shared.Analytics.OneTimeEvent("LoadSceneAsync_Complete");
    };
    // Both callbacks capture the factory and not this screen, so they don't depend on how long the
    // screen lives. The factory must outlive the loading.
    _screens.Shared.Matches.BeginLocal(
        {.Type = MatchType::TutorialOnboarding, .ArenaLoaded = loaded},
        [&screens = _screens](std::shared_ptr<ClientMatch> match) { screens.Open(Gameplay, match); });
  }

private:
  const ViewControllerFactory& _screens;
};

}  // namespace

void AddTutorialComponents(ComponentRegistry& registry) {
  registry.Add<PointerView>();
  registry.Add<DialogView>();
  registry.Add<HoldDeviceLikeThisView>();
  registry.Add<OnboardingSelectCharacterElementView>();
  registry.Add<OnboardingSelectCharacterView>();
}

void AddTutorialScreens(ViewControllerFactory& screens) {
  World& world = screens.Shared.Templates.GetWorld();
  // An existing FingerWatch is kept. A new one takes its window from CanvasSystem, so that service
  // must be there first.
  if (!world.FindService<FingerWatch>())
    world.AddService<FingerWatch>(world.Service<CanvasSystem>().Window());
  screens.Add<OnboardingSelectCharacterViewController>(OnboardingSelectCharacter);
  screens.Add<OnboardingStart>(Onboarding);
  screens.Add(Gameplay, [&screens](const std::shared_ptr<ClientMatch>& match) {
    auto gameplay = std::make_shared<GameplayViewController>(screens, match);
    SceneObject& view = gameplay->GetView().GetObject();
    const MatchType type = match->RefereeHolder->MatchType();
    // A match of another type gets the plain screen without a ruler.
    if (type == MatchType::TutorialOnboarding)
      view.Add<OnboardingProgressionRuler>().Setup(screens, *gameplay, *match);
    if (type == MatchType::TutorialMatch)
      view.Add<TutorialContextualTipRuler>().Setup(screens, *gameplay, *match);
    return gameplay;
  });
}

}  // namespace Skelder
