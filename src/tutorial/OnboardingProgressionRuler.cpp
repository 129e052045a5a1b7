/*
 * Runs the lesson as a sequence. Setup reads the steps from the config and builds the screen that
 * they share; after that, each fixed update moves the current step on by one stage. A step gets
 * Init, Start, FixedUpdate, OnFinish and End, in this order, while _step and _isStepStarted hold
 * the position in the sequence. After the last step the referee ends the game and the component
 * destroys itself.
 */
#include "tutorial/OnboardingProgressionRuler.h"

#include "tutorial/OnboardingFightSteps.h"
#include "tutorial/OnboardingSceneSteps.h"
#include "tutorial/ReadOneOf.h"

namespace Skelder {

std::vector<std::unique_ptr<OnboardingTutorialStep>> ReadOnboardingSteps(const GameConfig& config) {
  if (!config.OnboardingTutorialSteps) throw ContentError("config/OnboardingTutorialSteps.json is missing");
  const JsonValue list = config.OnboardingTutorialSteps->Root().Need("Steps");
  // An empty list is refused too, because FixedUpdateLoop takes _steps[_step] without checking the
  // size.
  if (!list.IsArray() || list.Size() == 0) list.Fail("a list of steps");
  std::vector<std::unique_ptr<OnboardingTutorialStep>> steps;
  for (size_t i = 0; i < list.Size(); i++)
    steps.push_back(
        ReadOneOf<OnboardingTutorialStep, OnboardingSceneBootstrapStep, OnboardingPrepareGameplayViewStep,
                  OnboardingShowDeviceLikeThisStep, OnboardingDialogStep, OnboardingCompleteTutorialStep,
                  OnboardingAnalyticsStartTutorialStep, OnboardingWaitPlayerCatchAllWeaponsStep,
                  OnboardingCollectHealStep, OnboardingWaitUseHealStep, OnboardingSummonEnemyStep,
                  OnboardingSpawnGuardStep, OnboardingWaitBotsDieStep, OnboardingSpawnArenaWallStep,
                  OnboardingPassAreaStep>(list.At(i)));
  return steps;
}

void OnboardingProgressionRuler::Setup(const ViewControllerFactory& screens, GameplayViewController& gameplay,
                                       ClientMatch& match) {
  _steps = ReadOnboardingSteps(*screens.Shared.GameConfig);
  _screen.emplace(screens, gameplay, match, TemplateWith<"ui/DialogView", DialogView>.Name);
}

void OnboardingProgressionRuler::FixedUpdateLoop() {
  if (!_screen->HasBegun()) return;
  OnboardingTutorialStep& step = *_steps[_step];
  // Starting uses up the whole tick. Even a step that finishes within Start is closed in the next
  // tick, so CurrentStep shows it in between.
  if (!_isStepStarted) return Begin(step);
  // If a step fails, log it and go on to the next one, so that the player can finish the lesson.
  if (!step.IsFinished() && !Guarded([&] { step.FixedUpdate(); })) step.Finished();
  if (!step.IsFinished()) return;
  // OnFinish comes before End because End destroys the step's sheet. If OnFinish fails, the step
  // is still ended and the lesson goes on.
  Guarded([&] { step.OnFinish(); });
  step.End();
  Analytics().OneTimeEvent("DoneTutorialStep_" + step.StepName());
  _isStepStarted = false;
  // With 3 steps, _step runs through 0, 1 and 2, and reaching 3 ends the lesson. _isStepStarted is
  // already false then, so CurrentStep returns null and doesn't read past the end.
  if (++_step == _steps.size()) GoToFinishedState();
}

void OnboardingProgressionRuler::Begin(OnboardingTutorialStep& step) {
  Analytics().OneTimeEvent("InitTutorialStep_" + step.StepName());
  // Init must come before Start, which needs the screen and the sheet that Init sets.
  step.Init(*_screen);
  _isStepStarted = true;
  // A step whose Start fails counts as started and finished, so the next tick closes it and
  // doesn't start it again.
  if (!Guarded([&] { step.Start(); })) step.Finished();
  if (!step.ShouldSendAnalytics()) return;
  const std::string character = CharId();
  // The event is still sent, with "unknown" as the character.
  if (character == "unknown") LogError("CharId is unknown");
  Analytics().OnboardingStep(step.StepName(), character);
}

std::string OnboardingProgressionRuler::CharId() const {
  const std::string& key = _screen->OfPlayer<PlayerController>().PlayerProfile().CharacterKey;
  return key.empty() ? "unknown" : key;
}

void OnboardingProgressionRuler::GoToFinishedState() {
  _screen->Referee().ForceEndGameByOnboarding();
  GetWorld().Destroy(this);
}

}  // namespace Skelder
