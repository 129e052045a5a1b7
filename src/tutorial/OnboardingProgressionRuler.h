#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/GameBehaviour.h"
#include "tutorial/OnboardingTutorialStep.h"

namespace Skelder {

// The steps of config/OnboardingTutorialSteps.json. Throws ContentError.
std::vector<std::unique_ptr<OnboardingTutorialStep>> ReadOnboardingSteps(const GameConfig& config);

// Leads a new player through the lesson, step by step, and ends the match after the last one. On the object
// of the match screen, with which it ends.
class OnboardingProgressionRuler final : public GameBehaviour,
                                         public IGameFixedUpdateObserver,
                                         public IGameUpdateObserver {
public:
  void Setup(const ViewControllerFactory& screens, GameplayViewController& gameplay, ClientMatch& match);
  // None before the match has begun and after the lesson
  const OnboardingTutorialStep* CurrentStep() const { return _isStepStarted ? _steps[_step].get() : nullptr; }

  void FixedUpdateLoop() override;
  void UpdateLoop() override { _screen->WatchFingers(); }

private:
  void Begin(OnboardingTutorialStep& step);
  void GoToFinishedState();
  std::string CharId() const;
  IAnalytics& Analytics() const { return _screen->Screens.Shared.Analytics; }

  std::optional<TutorialScreen> _screen;
  std::vector<std::unique_ptr<OnboardingTutorialStep>> _steps;
  size_t _step = 0;
  bool _isStepStarted = false;
};

}  // namespace Skelder
