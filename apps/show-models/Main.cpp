// Takes pictures of models, for those who make them:
//   show-models CONTENT-FOLDER OUT.png [--turn DEGREES] [--flat] MODEL...
#include <cstdio>
#include <string>
#include <vector>

#include "engine/Bundle.h"
#include "engine/World.h"
#include "engine/view/Stage.h"

using namespace Skelder;

int main(int count, char** arguments) {
  std::vector<std::string> words(arguments + 1, arguments + count), models;
  float turn = 25;
  bool flat = false;
  for (size_t i = 2; i < words.size(); i++) {
    if (words[i] == "--turn" && i + 1 < words.size()) {
      turn = std::stof(words[++i]);
    } else if (words[i] == "--flat") {
      flat = true;
    } else {
      models.push_back(words[i]);
    }
  }
  if (models.empty()) {
    std::fprintf(stderr, "usage: show-models CONTENT-FOLDER OUT.png [--turn DEGREES] [--flat] MODEL...\n");
    return 2;
  }
  try {
    int columns = std::min<int>(static_cast<int>(models.size()), 4);
    int rows = (static_cast<int>(models.size()) + columns - 1) / columns;
    auto view = OpenView({.Width = 420 * columns, .Height = 480 * rows, .Resizable = false});
    Bundle content({words[0]});
    World world;
    Stage& stage = world.AddService<Stage>(world, *view, content);
    SceneObject& sun = world.Create("Sun");
    sun.Add<Light>();
    sun.SetRotation(Quat::LookRotation({0.45f, -0.81f, 0.38f}));
    for (size_t i = 0; i < models.size(); i++) {
      Vec3 place{static_cast<float>(i) * 20, 0, 0};
      SceneObject& object = world.Create(models[i]);
      object.SetPosition(place);
      object.SetRotation(Quat::Yaw(180 - turn));
      auto& renderer = object.Add<ModelRenderer>();
      renderer.SetModel(stage.Models.Get(models[i]));
      if (flat) renderer.OwnMaterial().Values.Set("_SilhouetteEffect", Color{0, 0, 0, 1});
      SceneObject& ground = world.Create("Ground");
      ground.SetPosition(place);
      auto& plane = ground.Add<MeshRenderer>();
      plane.Content = MakeGroundPlane(12, 12);
      plane.SetMaterial(stage.Materials.Get("Ground"));
      std::printf("%s: %zu vertices, %zu joints\n", models[i].c_str(), renderer.Shape()->Vertices.size(),
                  renderer.GetModel()->Joints.size());
    }
    for (size_t i = 0; i < models.size(); i++) {
      SceneObject& eye = world.Create("Eye");
      auto& camera = eye.Add<Camera>();
      camera.FieldOfView = 30;
      camera.Background = {0.62f, 0.78f, 0.86f, 1};
      float width = 1.f / static_cast<float>(columns), height = 1.f / static_cast<float>(rows);
      int column = static_cast<int>(i) % columns, row = static_cast<int>(i) / columns;
      camera.Area = {static_cast<float>(column) * width, 1 - static_cast<float>(row + 1) * height, width,
                     height};
      Vec3 target{static_cast<float>(i) * 20, 0.82f, 0};
      eye.SetPosition(target + Vec3{0, 1.2f, -4.2f});
      eye.SetRotation(Quat::LookRotation(target - eye.Position()));
    }
    world.Frame(0.016);
    stage.Render();
    view->SavePicture(words[1]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "show-models: %s\n", error.what());
    return 1;
  }
  return 0;
}
