#pragma once

#include <string>

#include "characters/HealthController.h"
#include "engine/Lifetime.h"
#include "skills/inventory/GameInventoryController.h"
#include "tutorial/TutorialScreen.h"

namespace Skelder {

// A step of the lesson, from config/OnboardingTutorialSteps.json. It starts, watches the match until the
// player has done something, and is then finished. Each lesson reads its steps anew.
class OnboardingTutorialStep {
public:
  virtual ~OnboardingTutorialStep() = default;

  void Init(TutorialScreen& screen) { _screen = &screen, _sheet = &screen.MakeSheet(_stepName); }
  // Derived classes must call this first. It shows the step's text.
  virtual void Start();
  virtual void FixedUpdate() {}
  virtual void OnFinish() {}
  // Removes everything that the step has put on the screen.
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
  // The parent of the step's pointers, delayed calls and tweens.
  SceneObject& Sheet() const { return *_sheet; }
  // Ends callbacks that the step has registered elsewhere.
  Lifetime Life;

  // Returns the arena's markers with this name, in the arena's order.
  std::vector<SceneObject*> Markers(const std::string& name) const;
  // The player fights in this ring, whose wall closes.
  Vec3 MiddleOfRing() const { return Markers("OnboardingLion").front()->Position(); }

private:
  TutorialScreen* _screen = nullptr;
  Ref<SceneObject> _sheet;
  bool _isFinished = false;

  // Set by the content.
  bool _showDialog = true;
  SteeringText _dialogText;
  float _hideDialogAfterSeconds = 0;  // 0 shows it until the step is finished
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

// Server only: puts the simplest item of a category on the ground, in this rarity.
SceneObject& SpawnItem(World& world, SkillCategory category, SkillRarity rarity, Vec3 place);

}  // namespace Skelder
