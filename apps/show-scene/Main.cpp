// Takes a picture of a scene as a player would see it, for people who create scenes:
//   show-scene SCENE OUT.png X Y [--high UNITS] [--pitch DEGREES] [--size WIDTH HEIGHT]
//              [--zone X Y RADIUS] [--quality LEVEL]
// Uses the content of this build. SKELDER_CONTENT replaces parts of it with a folder.
#include <iostream>
#include <string>
#include <vector>

#include "client/Components.h"
#include "core/AssetBundleLibrary.h"
#include "core/GameCore.h"
#include "core/Layers.h"
#include "engine/Preferences.h"
#include "engine/canvas/StyledContent.h"
#include "engine/view/Stage.h"
#include "match/BiomeManager.h"
#include "presentation/QualityManager.h"
#include "presentation/arena/RedZoneRenderer.h"
#include "services/IAnalytics.h"

using namespace Skelder;

int main(int count, char** arguments) {
  std::vector<std::string> words(arguments + 1, arguments + count);
  if (words.size() < 4) {
    std::cerr << "usage: show-scene SCENE OUT.png X Y [--high UNITS] [--pitch DEGREES] [--size WIDTH HEIGHT] "
                 "[--zone X Y RADIUS] [--quality LEVEL]\n";
    return 2;
  }
  try {
    Vec3 target{std::stof(words[2]), 0, std::stof(words[3])};
    float high = 20, pitch = 55, zoneRadius = 0;
    int quality = 99;
    Vec3 zoneCenter;
    ViewSetup setup{.Width = 1280, .Height = 720, .Resizable = false};
    for (size_t i = 4; i + 1 < words.size(); i++) {
      if (words[i] == "--high") high = std::stof(words[i + 1]);
      if (words[i] == "--quality") quality = std::stoi(words[i + 1]);
      if (words[i] == "--pitch") pitch = std::stof(words[i + 1]);
      if (words[i] == "--size" && i + 2 < words.size()) {
        setup.Width = std::stoi(words[i + 1]);
        setup.Height = std::stoi(words[i + 2]);
      }
      if (words[i] == "--zone" && i + 3 < words.size()) {
        zoneCenter = {std::stof(words[i + 1]), 0, std::stof(words[i + 2])};
        zoneRadius = std::stof(words[i + 3]);
      }
    }
    auto view = OpenView(setup);
    World world({.Layers = GameLayers()});
    GameCore::Of(world).Setup({});
    AssetBundleLibrary::GetInstance(world).LoadEssentials({});
    StyledContent content(AssetBundleLibrary::GetInstance(world).BundleGameplay()->Content());
    Stage& stage = world.AddService<Stage>(world, *view, content);
    ComponentRegistry registry;
    AddClientComponents(registry);
    world.SetActiveScene(world.AddService<TemplateLibrary>(world, content, registry).LoadSceneNow(words[0]));

    GameCore::Of(world).BiomeManager->LoadBiome();
    Preferences preferences;
    IAnalytics analytics;
    world.AddService<QualityManager>(content, stage, preferences, Hardware(), analytics)
        .ApplyQualityLevel(quality, false);
    SceneObject& eye = world.Service<TemplateLibrary>().Create("GameplayCamera");
    eye.Get<Camera>()->Background = {0.2f, 0.47f, 0.62f, 1};
    Quat look = Quat::Euler({pitch, 0, 0});
    eye.SetPlace(target - look * Vec3{0, 0, high / std::sin(pitch * DegToRad)}, look);
    RedZoneRenderer* zone = nullptr;
    if (zoneRadius > 0) {
      zone = world.Service<TemplateLibrary>().Create("renderers/RedZoneRenderer").Get<RedZoneRenderer>();
      zone->SetupRedZone();
    }
    for (int frame = 0; frame < (zone ? 90 : 3); frame++) {
      if (zone) zone->UpdateRedZone(zoneRadius, zoneCenter);
      world.Advance(1. / 60);
    }
    stage.Render();
    view->SavePicture(words[1]);
  } catch (const std::exception& error) {
    std::cerr << "show-scene: " << error.what() << "\n";
    return 1;
  }
  return 0;
}
