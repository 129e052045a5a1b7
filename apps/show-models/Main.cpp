// Takes pictures of models, for those who make them:
//   show-models CONTENT-FOLDER OUT.png [--turn DEGREES] [--flat] [--play STATE [--film COUNT SECONDS]]
//   MODEL...
// --film shows each model COUNT times, SECONDS apart.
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
  std::string state;
  int film = 1;
  float apart = 0;
  for (size_t i = 2; i < words.size(); i++) {
    if (words[i] == "--turn" && i + 1 < words.size()) {
      turn = std::stof(words[++i]);
    } else if (words[i] == "--flat") {
      flat = true;
    } else if (words[i] == "--play" && i + 1 < words.size()) {
      state = words[++i];
    } else if (words[i] == "--film" && i + 2 < words.size()) {
      film = std::stoi(words[++i]);
      apart = std::stof(words[++i]);
    } else {
      models.push_back(words[i]);
    }
  }
  if (models.empty()) {
    std::fprintf(stderr,
                 "usage: show-models CONTENT-FOLDER OUT.png [--turn DEGREES] [--flat] [--play STATE [--film "
                 "COUNT SECONDS]] MODEL...\n");
    return 2;
  }
  std::vector<std::string> shown;
  for (const std::string& model : models) shown.insert(shown.end(), static_cast<size_t>(film), model);
  models = shown;
  try {
    int columns = std::min<int>(static_cast<int>(models.size()), film > 1 ? film : 4);
    int rows = (static_cast<int>(models.size()) + columns - 1) / columns;
    auto view = OpenView({.Width = 420 * columns, .Height = 480 * rows, .Resizable = false});
    Bundle content({words[0]});
    World world;
    Stage& stage = world.AddService<Stage>(world, *view, content);
    SceneObject& sun = world.Create("Sun");
    sun.Add<Light>();
    sun.SetRotation(Quat::LookRotation({0.45f, -0.81f, 0.38f}));
    std::vector<Animator*> animators;
    for (size_t i = 0; i < models.size(); i++) {
      Vec3 place{static_cast<float>(i) * 20, 0, 0};
      SceneObject& object = world.Create(models[i]);
      object.SetPosition(place);
      object.SetRotation(Quat::Yaw(180 - turn));
      auto& renderer = object.Add<ModelRenderer>();
      renderer.SetModel(stage.Models.Get(models[i]));
      if (flat) renderer.OwnMaterial().Values.Set("_SilhouetteEffect", Color{0, 0, 0, 1});
      if (!state.empty()) {
        std::string plan = content.Read("animators/" + models[i] + ".json") ? models[i] : "Animal";
        animators.push_back(&object.Add<Animator>());
        animators.back()->SetPlan(stage.Animators.Get(plan));
      }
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
      Vec3 target{static_cast<float>(i) * 20, 0.9f, 0};
      eye.SetPosition(target + Vec3{0, 1.2f, -4.8f});
      eye.SetRotation(Quat::LookRotation(target - eye.Position()));
    }
    for (Animator* animator : animators) {
      if (state == "Walk") animator->SetFloat("Vertical", 1);
      if (state == "Aim") animator->SetInteger("Weapon", 1);
      animator->Play(state, -1, 0);
    }
    // Each copy stands still when its moment has come.
    for (int frame = 0; frame <= static_cast<int>((apart * static_cast<float>(film) + 0.5f) * 60); frame++) {
      for (size_t i = 0; i < animators.size(); i++) {
        float moment = film > 1 ? apart * static_cast<float>(i % static_cast<size_t>(film)) : 0.4f;
        if (static_cast<float>(frame) / 60 >= moment) animators[i]->Speed = 0;
      }
      world.Frame(1. / 60);
    }
    stage.Render();
    view->SavePicture(words[1]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "show-models: %s\n", error.what());
    return 1;
  }
  return 0;
}
