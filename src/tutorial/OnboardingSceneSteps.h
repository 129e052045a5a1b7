#pragma once

#include "skills/inventory/InventoryObservers.h"
#include "tutorial/OnboardingTutorialStep.h"

// The steps that prepare the match and talk to the player.
namespace Skelder {

// Lays out the three weapons of the player's animal, and makes the player strong.
class OnboardingSceneBootstrapStep final : public OnboardingTutorialStep {
public:
  void Start() override;

private:
  void SetupPlayer();

  std::string _startGameBattleText;
  float _kangarooChildReduceDamagePercent = 0.5f;

public:
  static constexpr auto Fields =
      FieldListWith(OnboardingTutorialStep::Fields,
                    Field("StartGameBattleText", &OnboardingSceneBootstrapStep::_startGameBattleText),
                    Field("KangarooChildReduceDamagePercent",
                          &OnboardingSceneBootstrapStep::_kangarooChildReduceDamagePercent));
};

// On a kangaroo's child in the lesson: its weapons push nobody and hurt less.
class OnboardingKangarooChildOverrideController final : public Component, public ISkillAdded {
public:
  float DamageReducePercent = 0.5f;  // a fraction
  void OnSkillAdded(const BaseSkillBehaviour* behaviour, SkillProfile& skill) override;
};

// Conceals what the lesson doesn't use of the match screen.
class OnboardingPrepareGameplayViewStep final : public OnboardingTutorialStep {
public:
  void Start() override;
};

// Shows where the hands belong, without the controls.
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

// Says one text after the other, each for its own time.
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

// Books the lesson as done, and tries again until that has worked.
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

// Only tells that the lesson has begun.
class OnboardingAnalyticsStartTutorialStep final : public OnboardingTutorialStep {
public:
  void FixedUpdate() override { Finished(); }
};

}  // namespace Skelder
