// Links: client
#include <benchmark/benchmark.h>

#include "NoView.h"
#include "client/AppDelegate.h"
#include "client/Client.h"
#include "screens/Menus.h"

namespace Skelder {
namespace {

// A new player in the main menu
struct MenuSeen {
  MenuSeen() {
    while (!App.Screens() || !Game.GetWorld().FindAll<LoadingView>().empty()) Frame();
  }
  void Frame() {
    Game.GetWorld().Frame(1. / 60);
    Game.GetWorld().Service<CanvasSystem>().Draw();
    Game.Stage().Render();
  }
  Client Game{{.FrameRate = 1000}, std::make_unique<NoView>()};
  AppDelegate App{Game, BackendAddress{}};
};

// One frame outside the renderer
void FrameOfTheMenu(benchmark::State& state) {
  MenuSeen menu;
  for (auto _ : state) menu.Frame();
  state.counters["objects"] = static_cast<double>(menu.Game.GetWorld().ObjectCount());
}
BENCHMARK(FrameOfTheMenu)->Unit(benchmark::kMicrosecond);

// From the button to the menu's first frame
void OpeningTheMenu(benchmark::State& state) {
  MenuSeen menu;
  for (auto _ : state) {
    menu.App.Screens()->Open(MainMenu);
    menu.Frame();
  }
}
BENCHMARK(OpeningTheMenu)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Skelder
