#pragma once

#include "engine/Names.h"
#include "skills/inventory/InventoryObservers.h"
#include "tutorial/OnboardingTutorialStep.h"

// The steps that prepare the match and explain things.
namespace Skelder {

// Puts the three weapons of the player's animal on the ground, and makes the player strong.
class OnboardingSceneBootstrapStep final : public OnboardingTutorialStep {
public:
  void Start() override;

private:
  void SetupPlayer();

  TextKey _startGameBattleText;
  float _kangarooChildReduceDamagePercent = 0.5f;

public:
  static constexpr auto Fields =
      FieldListWith(OnboardingTutorialStep::Fields,
                    Field("StartGameBattleText", &OnboardingSceneBootstrapStep::_startGameBattleText),
                    Field("KangarooChildReduceDamagePercent",
                          &OnboardingSceneBootstrapStep::_kangarooChildReduceDamagePercent));
};

// A component of a kangaroo's child in the lesson: its weapons do less damage and push nobody.
class OnboardingKangarooChildOverrideController final : public Component, public ISkillAdded {
public:
  float DamageReducePercent = 0.5f;  // as a fraction
  void OnSkillAdded(const BaseSkillBehaviour* behaviour, SkillProfile& skill) override;
};

// Hides the parts of the match screen that the lesson doesn't need.
class OnboardingPrepareGameplayViewStep final : public OnboardingTutorialStep {
public:
  void Start() override;
};

// Shows where to put the hands, without the controls.
class OnboardingShowDeviceLikeThisStep final : public OnboardingTutorialStep {
public:
  void Start() override;
  void OnFinish() override { Screen().Reveal(*View().Controls); }

private:
  float _delayToStartShowAnimation = 0, _showAnimationDuration = 0, _delayToStartEndAnimation = 0,
        _endAnimationDuration = 0;  // seconds

public:
  static constexpr auto Fields = FieldListWith(
      OnboardingTutorialStep::Fields,
      Field("DelayToStartShowAnimation", &OnboardingShowDeviceLikeThisStep::_delayToStartShowAnimation),
      Field("ShowAnimationDuration", &OnboardingShowDeviceLikeThisStep::_showAnimationDuration),
      Field("DelayToStartEndAnimation", &OnboardingShowDeviceLikeThisStep::_delayToStartEndAnimation),
      Field("EndAnimationDuration", &OnboardingShowDeviceLikeThisStep::_endAnimationDuration));
};

// Shows several texts, each for its own time.
class OnboardingDialogStep final : public OnboardingTutorialStep {
public:
  void Start() override;

  struct DialogData {
    SteeringText Text;
    float DelayInSeconds = 0;
    static constexpr auto Fields =
        FieldList(Field("Text", &DialogData::Text), Field("DelayInSeconds", &DialogData::DelayInSeconds));
  };

private:
  void ShowDialogAndScheduleNext(size_t index);
  std::vector<DialogData> _dialogs;

public:
  static constexpr auto Fields =
      FieldListWith(OnboardingTutorialStep::Fields, Field("Dialogs", &OnboardingDialogStep::_dialogs));
};

// Stores that the lesson is done, and tries again until this has worked.
class OnboardingCompleteTutorialStep final : public OnboardingTutorialStep {
public:
  void Start() override;

private:
  void CompleteTutorialStep();
  float _endDelay = 2;  // seconds

public:
  static constexpr auto Fields = FieldListWith(OnboardingTutorialStep::Fields,
                                               Field("EndDelay", &OnboardingCompleteTutorialStep::_endDelay));
};

// Only reports to analytics that the lesson has begun.
class OnboardingAnalyticsStartTutorialStep final : public OnboardingTutorialStep {
public:
  void FixedUpdate() override { Finished(); }
};

}  // namespace Skelder
