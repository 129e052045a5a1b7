// Links: client protocol
#include <benchmark/benchmark.h>

#include "../metagame/TestConfig.h"
#include "../support/FirstRun.h"
#include "NoView.h"
#include "client/AppDelegate.h"
#include "client/Client.h"
#include "core/PlayerPreferences.h"
#include "screens/Matches.h"
#include "screens/Menus.h"
#include "tutorial/OnboardingProgressionRuler.h"
#include "tutorial/TutorialContextualTipRuler.h"

namespace Skelder {
namespace {

struct FirstMatch {
  explicit FirstMatch(MatchType type) {
    Game.GetWorld().Service<PlayerPreferences>().AlreadySortedABSelectCharacter =
        true;  // skips the choice of an animal
    while (!App.Screens()) Step();
    if (type == MatchType::TutorialOnboarding) return;
    SkipLesson(*App.Screens());
    App.Screens()->Shared.Matches.BeginLocal(
        {.Type = type},
        [this](const std::shared_ptr<ClientMatch>& match) { App.Screens()->Open(Gameplay, match); });
  }
  void Step() { Game.GetWorld().Advance(Clock::FixedStepSeconds); }
  // For comparison: the match without the lesson, some seconds after its start
  template <class Ruler>
  Ruler& Begin() {
    constexpr int seconds = 8;
    while (!Game.GetWorld().FindFirst<Ruler>()) Step();
    for (int i = 0; i < seconds * 60; i++) Step();
    return *Game.GetWorld().FindFirst<Ruler>();
  }
  Client Game{{.FrameRate = 1000}, std::make_unique<NoView>()};
  AppDelegate App{Game, BackendAddress{}};
};

// How much longer a step of the match takes while the lesson waits for the player
void StepOfTheLesson(benchmark::State& state) {
  FirstMatch match(MatchType::TutorialOnboarding);
  auto& ruler = match.Begin<OnboardingProgressionRuler>();
  for (auto _ : state) ruler.FixedUpdateLoop();
  state.SetLabel(ruler.CurrentStep()->StepName());
}
BENCHMARK(StepOfTheLesson)->Unit(benchmark::kMicrosecond);

void StepOfTheTips(benchmark::State& state) {
  FirstMatch match(MatchType::TutorialMatch);
  auto& ruler = match.Begin<TutorialContextualTipRuler>();
  for (auto _ : state) ruler.FixedUpdateLoop();
}
BENCHMARK(StepOfTheTips)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Skelder
