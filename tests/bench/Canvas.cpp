// Links: ui
#include <benchmark/benchmark.h>

#include "core/AssetBundleLibrary.h"
#include "engine/canvas/CanvasSystem.h"
#include "engine/canvas/StyledContent.h"
#include "ui/Buttons.h"
#include "ui/Register.h"

namespace Skelder {
namespace {

// Measures what the user interface costs the processor in each frame, from changed texts to
// finished draw data. The canvas gets a backend that throws its output away and a window in which
// nothing happens, so neither a graphics card nor a display has a part in the result. The page is
// built once, before the timing starts. Each iteration then changes some texts, advances the world
// by one frame and draws the canvas, in this order, so that the new texts are part of the same
// frame's work.
struct NoCanvas final : ICanvasBackend {
  TextureId MakeTexture(int, int, const uint8_t*) override { return 1; }
  void ChangeTexture(TextureId, int, int, int, int, const uint8_t*) override {}
  void DropTexture(TextureId) override {}
  void Draw(const ImDrawData&) override {}
};
struct NoWindow final : IWindow {
  const ScreenInfo& Screen() const override { return Info; }
  void PollInput() override {}
  const WindowInput& Input() const override { return Now; }
  void StartTextInput() override {}
  void StopTextInput() override {}
  std::string Clipboard() const override { return ""; }
  void SetClipboard(const std::string&) override {}
  ScreenInfo Info{1920, 1080, {0, 0, 1920, 1080}};
  WindowInput Now;
};

// One frame of a menu full of widgets, without the renderer: 60 styled buttons, a third of them changing
// their text, and a popup over them.
void FullScreenOfWidgets(benchmark::State& state) {
  auto bundle = AssetBundleLibrary::OpenLocalBundle();
  StyledContent content(*bundle);
  ComponentRegistry registry;
  AddUiComponents(registry);
  // The backend and the window are declared before the world, so they are destroyed after it and
  // the canvas service can refer to them for its whole life.
  NoCanvas backend;
  NoWindow window;
  World world;
  auto& canvas = world.AddService<CanvasSystem>(world, content, backend, window);
  TemplateLibrary templates(world, content, registry);
  SceneObject& page = templates.Create("ui/StylePage");
  std::vector<GlobalButton*> buttons;
  for (int i = 0; i < 60; i++) {
    buttons.push_back(templates.Create("ui/GlobalButton", page.Find("GlobalButtons")).Get<GlobalButton>());
    buttons.back()->SetText(std::to_string(i));
  }
  templates.Create("ui/GenericPopupView");
  int frame = 0;
  for (auto _ : state) {
    frame++;
    // Changes buttons 0, 3, 6 up to 57, which are 20 of the 60. The number differs from the
    // previous frame's, so there is a real change each time.
    for (size_t i = 0; i < buttons.size(); i += 3) buttons[i]->SetText(std::to_string(frame % 100));
    world.Frame(1.0 / 60);
    canvas.Draw();
  }
  state.counters["objects"] = static_cast<double>(world.ObjectCount());
}
BENCHMARK(FullScreenOfWidgets)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Skelder
