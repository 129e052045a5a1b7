// Links: client
#include <benchmark/benchmark.h>

#include "NoView.h"
#include "client/Components.h"
#include "core/AssetBundleLibrary.h"
#include "core/Layers.h"
#include "engine/canvas/CanvasSystem.h"
#include "engine/canvas/StyledContent.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/Stage.h"
#include "ui/Buttons.h"

namespace Skelder {
namespace {

struct Show {
  Show() {
    AddClientComponents(Registry);
    SceneObject& eye = Game.Create("Eye");
    eye.SetPlace({0, 14, -10}, Quat::Euler({54, 0, 0}));
    eye.Add<Camera>();
  }

  // All of them are visible and walk.
  void AddAnimals(int count) {
    const char* animals[] = {"cat",     "turtle",   "gorilla", "shark", "chameleon",
                             "giraffe", "kangaroo", "lion",    "panda", "penguin"};
    for (int i = 0; i < count; i++) {
      SceneObject& animal = Templates.Create(std::string("renderers/") + animals[i % 10]);
      animal.SetPosition({static_cast<float>(i % 5) * 2 - 4, 0, static_cast<float>(i / 5) * 2 - 2});
      animal.Get<Animator>()->SetFloat("Vertical", 1);
    }
  }
  // All effects are repeated at their strongest moment.
  void AddEffects(int count) {
    const char* effects[] = {"Fire", "Poof", "Hit", "Heal", "Explosion"};
    for (int i = 0; i < count; i++) {
      SceneObject& effect = Templates.Create(std::string("effects/") + effects[i % 5]);
      effect.SetPosition({static_cast<float>(i % 10) - 5, 0, static_cast<float>(i / 10) - 3});
      effect.EachInChildren<ParticleSystem>([](ParticleSystem& system) {
        system.Loops = true;
        system.Duration = 0.6f;
      });
    }
  }
  // A menu with 60 buttons, of which a third change their text in each frame, and a popup above it.
  void AddWidgets() {
    SceneObject& page = Templates.Create("ui/StylePage");
    for (int i = 0; i < 60; i++) {
      Buttons.push_back(Templates.Create("ui/GlobalButton", page.Find("GlobalButtons")).Get<GlobalButton>());
      Buttons.back()->SetText(std::to_string(i));
    }
    Templates.Create("ui/GenericPopupView");
  }

  void Run(benchmark::State& state) {
    int frame = 0;
    auto next = [&] {
      frame++;
      for (size_t i = 0; i < Buttons.size(); i += 3) Buttons[i]->SetText(std::to_string(frame % 100));
      Game.Frame(1.0 / 60);
      Canvases.Draw();
      Picture.Render();
    };
    while (frame < 60) next();
    for (auto _ : state) next();
    size_t particles = 0;
    for (ParticleSystem* system : Game.FindAll<ParticleSystem>()) particles += system->Particles.size();
    state.counters["objects"] = static_cast<double>(Game.ObjectCount());
    state.counters["drawn"] = static_cast<double>(View.Items);
    state.counters["particles"] = static_cast<double>(particles);
  }

  std::shared_ptr<IContent> Bundle = AssetBundleLibrary::OpenLocalBundle();
  StyledContent Content{*Bundle};
  NoView View;
  ComponentRegistry Registry;
  World Game{{.Layers = GameLayers()}};
  Stage& Picture = Game.AddService<Stage>(Game, View, Content);
  CanvasSystem& Canvases = Game.AddService<CanvasSystem>(Game, Content, View, View);
  TemplateLibrary Templates{Game, Content, Registry};
  std::vector<GlobalButton*> Buttons;
};

// The time for a frame without the renderer.
void TwentyAnimals(benchmark::State& state) {
  Show show;
  show.AddAnimals(20);
  show.Run(state);
}
BENCHMARK(TwentyAnimals)->Unit(benchmark::kMicrosecond);

void HundredEffects(benchmark::State& state) {
  Show show;
  show.AddEffects(100);
  show.Run(state);
}
BENCHMARK(HundredEffects)->Unit(benchmark::kMicrosecond);

void FullScreenOfWidgets(benchmark::State& state) {
  Show show;
  show.AddWidgets();
  show.Run(state);
}
BENCHMARK(FullScreenOfWidgets)->Unit(benchmark::kMicrosecond);

void AllOfThem(benchmark::State& state) {
  Show show;
  show.AddAnimals(20);
  show.AddEffects(100);
  show.AddWidgets();
  show.Run(state);
}
BENCHMARK(AllOfThem)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Skelder
