#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/GameBehaviour.h"
#include "tutorial/OnboardingTutorialStep.h"

namespace Skelder {

// Reads the steps from config/OnboardingTutorialSteps.json. Throws ContentError.
std::vector<std::unique_ptr<OnboardingTutorialStep>> ReadOnboardingSteps(const GameConfig& config);

// Runs the lesson's steps, one after another, and ends the match after the last one. It is a component of the
// match screen and is destroyed with it.
class OnboardingProgressionRuler final : public GameBehaviour,
                                         public IGameFixedUpdateObserver,
                                         public IGameUpdateObserver {
public:
  void Setup(const ViewControllerFactory& screens, GameplayViewController& gameplay, ClientMatch& match);
  // Null before the match has begun and after the lesson.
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
