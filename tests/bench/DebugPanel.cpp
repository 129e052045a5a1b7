// Links: client
#include <benchmark/benchmark.h>

#include "NoView.h"
#include "core/PlayerPreferences.h"
#include "debug/DebugView.h"

namespace Skelder {
namespace {

// A frame's input, as every player has it and through the testers' panel.
void Frame(benchmark::State& state, bool hasPanel, bool isOpen) {
  World game;
  game.AddService<PlayerPreferences>(game.AddService<Preferences>());
  auto screen = std::make_unique<NoView>();
  // Keeps access to the device after its ownership has moved into the view, and perhaps on into
  // the panel. Only the pointers move, so the reference stays valid while the view lives.
  NoView& device = *screen;
  std::unique_ptr<IView> view = std::move(screen);
  if (hasPanel) view = std::make_unique<DebugView>(std::move(view), game);
  if (isOpen) {
    // One poll sees F1 pressed, then the input is emptied. Otherwise each timed poll would see the
    // key again.
    device.Now.Keys = {{Key::F1, true}};
    view->Window().PollInput();
    device.Now = {};
  }
  for (auto _ : state) {
    view->Window().PollInput();
    benchmark::DoNotOptimize(view->Window().Input().Touches.data());
  }
}
BENCHMARK_CAPTURE(Frame, without_panel, false, false);
BENCHMARK_CAPTURE(Frame, closed_panel, true, false);
BENCHMARK_CAPTURE(Frame, open_panel, true, true);

}  // namespace
}  // namespace Skelder
