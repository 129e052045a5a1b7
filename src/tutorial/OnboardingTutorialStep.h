#pragma once

#include <string>

#include "characters/HealthController.h"
#include "engine/Lifetime.h"
#include "skills/inventory/GameInventoryController.h"
#include "tutorial/TutorialScreen.h"

namespace Skelder {

// One step of the lesson, an entry of config/OnboardingTutorialSteps.json. It begins, watches the match until
// the player has done something, and is finished. Each lesson reads its steps anew.
class OnboardingTutorialStep {
public:
  virtual ~OnboardingTutorialStep() = default;

  void Init(TutorialScreen& screen) { _screen = &screen, _sheet = &screen.MakeSheet(_stepName); }
  // A derived step calls the base first, which shows the step's text.
  virtual void Start();
  virtual void FixedUpdate() {}
  virtual void OnFinish() {}
  // Takes away all that the step has put on the screen.
  void End();

  void Finished();
  bool IsFinished() const { return _isFinished; }
  bool ShouldSendAnalytics() const { return _shouldSendAnalytics; }
  const std::string& StepName() const { return _stepName; }

protected:
  TutorialScreen& Screen() const { return *_screen; }
  GameplayView& View() const { return _screen->View; }
  World& GetWorld() const { return _screen->GetWorld(); }
  SceneObject& Player() const { return _screen->Player(); }
  GameInventoryController& Inventory() const { return _screen->OfPlayer<GameInventoryController>(); }
  HealthController& Health() const { return _screen->OfPlayer<HealthController>(); }
  void ShowStartDialog() const;
  // Pointers, delayed calls and tweens of the step belong to it.
  SceneObject& Sheet() const { return *_sheet; }
  // The step's callbacks from elsewhere
  Lifetime Life;

  // The arena's markers of that name, in the order of the arena
  std::vector<SceneObject*> Markers(const std::string& name) const;

private:
  TutorialScreen* _screen = nullptr;
  Ref<SceneObject> _sheet;
  bool _isFinished = false;

  // Set by the content
  bool _showDialog = true;
  SteeringText _dialogText;
  float _hideDialogAfterSeconds = 0;  // 0 leaves it until the step is finished
  bool _shouldSendAnalytics = true;
  std::string _stepName;

public:
  static constexpr auto Fields =
      FieldList(Field("ShowDialog", &OnboardingTutorialStep::_showDialog),
                Field("DialogText", &OnboardingTutorialStep::_dialogText),
                Field("HideDialogAfterSeconds", &OnboardingTutorialStep::_hideDialogAfterSeconds),
                Field("ShouldSendAnalytics", &OnboardingTutorialStep::_shouldSendAnalytics),
                Field("StepName", &OnboardingTutorialStep::_stepName));
};

// Puts the plainest item of a category on the ground, in that rarity. On the server.
SceneObject& SpawnItem(World& world, SkillCategory category, SkillRarity rarity, Vec3 place);

}  // namespace Skelder
