// Links: client
#include <benchmark/benchmark.h>
#include <cmath>
#include <ctime>
#include <functional>
#include <thread>

#include "../support/FirstRun.h"
#include "../view/Display.h"
#include "client/AppDelegate.h"
#include "client/Client.h"
#include "hud/GameplayView.h"
#include "presentation/QualityManager.h"
#include "screens/chests/OpenChestViewController.h"

namespace Skelder {
namespace {

// The game's window. Keys and taps come from the benchmark.
struct PlayedWindow final : IView, IWindow {
  IWindow& Window() override { return *this; }
  ICanvasBackend& Canvas() override { return _shown->Canvas(); }
  IPictureBackend& Picture() override { return _shown->Picture(); }
  void Render() override { _shown->Render(); }
  void SavePicture(const std::string& path) override { _shown->SavePicture(path); }

  const ScreenInfo& Screen() const override { return _shown->Window().Screen(); }
  void PollInput() override { _shown->Window().PollInput(); }
  const WindowInput& Input() const override { return _input; }
  Key LetterAt(Key place) const override { return place; }
  void StartTextInput() override {}
  void StopTextInput() override {}
  std::string Clipboard() const override { return ""; }
  void SetClipboard(const std::string&) override {}

  // Walks in circles, and uses one weapon or skill after another.
  void Fight(int frame) {
    constexpr std::array ways{Key::W, Key::D, Key::S, Key::A};
    constexpr std::array uses{Key::D1, Key::Q, Key::D2, Key::E, Key::D3, Key::R, Key::Space, Key::F};
    _input = {};
    _input.HeldKeys = {ways[static_cast<size_t>(frame / 100) % ways.size()]};
    const Key used = uses[static_cast<size_t>(frame / 15) % uses.size()];
    if (frame % 15 < 8) _input.HeldKeys.push_back(used);
    if (frame % 15 == 0 || frame % 15 == 8) _input.Keys.push_back({used, frame % 15 == 0});
  }
  // Twice a second, below the middle
  void Tap(int frame) {
    _input = {};
    if (frame % 15 > 1) return;
    _input.Touches.push_back({.Phase = frame % 15 == 0 ? TouchPhase::Began : TouchPhase::Ended,
                              .Position = {static_cast<float>(Screen().Width) / 2, 20}});
  }
  void Watch() { _input = {}; }

private:
  static std::unique_ptr<IView> Open() {
    // Don't use shaders that an earlier run has compiled, so that each run is like the first on a machine.
    setenv("MESA_SHADER_CACHE_DISABLE", "true", 1);
    if (!NeedDisplay()) throw std::runtime_error("expected a display, or Xvfb to make one");
    return OpenView();
  }
  std::unique_ptr<IView> _shown = Open();
  WindowInput _input;
};

constexpr int FrameRate = 30;  // the least that players get

// A new player in the main menu, at the lowest quality
struct Player {
  Player() {
    Game.GetWorld().Service<QualityManager>().ApplyQualityLevel(0, false);
    while (!App.Screens()) Frame();
    SkipLesson(*App.Screens());
  }
  void Frame() {
    Window.PollInput();
    Game.GetWorld().Advance(1. / FrameRate);
    Game.GetWorld().Service<CanvasSystem>().Draw();
    Game.Stage().Render();
  }
  bool IsLoading() { return !Game.GetWorld().FindAll<LoadingView>().empty(); }

  // Reports the longest frame as the benchmark's time, and when it was. Loading screens don't count. A
  // frame's time is the processor time that it needs, with the work of the renderer's threads spread over all
  // cores. The time on the clock (clock_ms) is longer if a thread waits for a core, because of other programs
  // or of other virtual machines on the same computer.
  void Measure(benchmark::State& state, int seconds, const std::function<void(int frame)>& play) {
    const double cores = std::max(1u, std::thread::hardware_concurrency());
    double longest = 0, longestOnClock = 0;
    for (auto _ : state) {
      for (int frame = 0; frame < seconds * FrameRate;) {
        play(frame);
        const bool counts = !IsLoading();
        const double start = Clock(CLOCK_MONOTONIC), own = Clock(CLOCK_THREAD_CPUTIME_ID),
                     all = Clock(CLOCK_PROCESS_CPUTIME_ID);
        Frame();
        const double onClock = Clock(CLOCK_MONOTONIC) - start, work = Clock(CLOCK_THREAD_CPUTIME_ID) - own,
                     ofOthers = Clock(CLOCK_PROCESS_CPUTIME_ID) - all - work;
        if (!counts || IsLoading()) continue;
        longestOnClock = std::max(longestOnClock, onClock);
        if (const double took = work + ofOthers / cores; took > longest) {
          longest = took;
          state.SetLabel("after " + std::to_string(frame / FrameRate) + "." +
                         std::to_string(frame % FrameRate / 3) + " s");
          state.counters["work_ms"] = work * 1000;
          state.counters["all_threads_ms"] = (work + ofOthers) * 1000;
        }
        frame++;
      }
      state.SetIterationTime(longest);
    }
    state.counters["clock_ms"] = longestOnClock * 1000;
  }

  static double Clock(clockid_t which) {
    timespec now{};
    clock_gettime(which, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
  }

  std::unique_ptr<PlayedWindow> Made = std::make_unique<PlayedWindow>();
  PlayedWindow& Window = *Made;
  Client Game{{.FrameRate = 1000}, std::move(Made)};
  AppDelegate App{Game, BackendAddress{}};
};

void Menu(benchmark::State& state) {
  Player player;
  player.Measure(state, 10, [&](int) { player.Window.Watch(); });
}
BENCHMARK(Menu)->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();

// A chest that breaks
void Chest(benchmark::State& state) {
  Player player;
  while (player.IsLoading()) player.Frame();
  const ViewControllerFactory& screens = *player.App.Screens();
  MetagameChest chest = screens.Shared.Clients.Caches.ChestCache->MatchChests.at(0);
  chest.UnlockTimestamp = 1;
  screens.Open(OpenChest, {.Chest = chest});
  player.Measure(state, 6, [&](int frame) { player.Window.Tap(frame); });
}
BENCHMARK(Chest)->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();

// Its coins, with animals and items in them
void Rewards(benchmark::State& state) {
  Player player;
  while (player.IsLoading()) player.Frame();
  const SharedObjects& shared = player.App.Screens()->Shared;
  Skelder::Rewards rewards{{RewardCategory::Currency, "soft", 300, ""}};
  for (const char* animal : {"lion", "shark", "panda"})
    rewards.push_back({RewardCategory::Character, animal, 3, ""});
  for (const std::string& item : shared.Clients.Config->ItemConfig.Keys())
    if (rewards.size() < 8) rewards.push_back({RewardCategory::Item, item, 3, ""});
  shared.Clients.GiveRewards(rewards);
  player.App.Screens()->Open(ShowLoot, {.Earned = {rewards, {}, {}}, .Then = {}});
  player.Measure(state, 12, [&](int frame) { player.Window.Tap(frame); });
}
BENCHMARK(Rewards)->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();

// The other screens, one each second
void Screens(benchmark::State& state) {
  Player player;
  while (player.IsLoading()) player.Frame();
  const ViewControllerFactory& screens = *player.App.Screens();
  const std::vector<std::function<void()>> others{
      [&] { screens.Open(SelectionMenu); }, [&] { screens.Open(Friends); },
      [&] { screens.Open(Shop); },          [&] { screens.Open(TrophyRoad); },
      [&] { screens.Open(Leagues); },       [&] { screens.Open(Ranking, std::string()); },
      [&] { screens.Open(Options); },       [&] { screens.Open(MainMenu); }};
  player.Measure(state, static_cast<int>(others.size()), [&](int frame) {
    player.Window.Watch();
    if (frame % FrameRate == 0) others[static_cast<size_t>(frame / FrameRate)]();
  });
}
BENCHMARK(Screens)->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();

// A minute of a match, and the menu after it
void Match(benchmark::State& state) {
  Player player;
  const ViewControllerFactory& screens = *player.App.Screens();
  screens.Shared.Matches.BeginLocal(
      {.SimulateBots = true}, [&](Matches::MatchOwner match) { screens.Open(Gameplay, std::move(match)); });
  constexpr int MatchSeconds = 60;
  player.Measure(state, MatchSeconds + 2, [&](int frame) {
    if (frame < MatchSeconds * FrameRate) return player.Window.Fight(frame);
    player.Window.Watch();
    for (GameplayView* match : player.Game.GetWorld().FindAll<GameplayView>()) match->Close->OnClick();
  });
}
BENCHMARK(Match)->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();

}  // namespace
}  // namespace Skelder
