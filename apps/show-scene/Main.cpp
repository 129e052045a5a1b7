// show-scene: takes a picture of a scene as a player sees it, for people who create scenes. See --help.
#include "client/Components.h"
#include "core/AssetBundleLibrary.h"
#include "core/GameCore.h"
#include "core/Layers.h"
#include "engine/CommandLine.h"
#include "engine/Preferences.h"
#include "engine/canvas/StyledContent.h"
#include "engine/view/Stage.h"
#include "match/BiomeManager.h"
#include "presentation/QualityManager.h"
#include "presentation/arena/RedZoneRenderer.h"
#include "services/IAnalytics.h"

namespace Skelder {
namespace {

constexpr const char* Help = R"(show-scene SCENE OUT.png X Y [options]
  --high UNITS         how far above the ground the camera is (default 20)
  --pitch DEGREES      how far it looks down (default 55)
  --size WIDTH HEIGHT
  --zone X Y RADIUS    shows the zone around this circle
  --quality LEVEL      of the graphics: 0 is the lowest, without it the highest
Uses the content of this build. SKELDER_CONTENT replaces parts of it with a folder.
)";

void Run(CommandLine& options) {
  float high = 20, pitch = 55, zoneRadius = 0;
  int quality = 99;
  Vec3 zoneCenter;
  ViewSetup setup{.Width = 1280, .Height = 720, .Resizable = false};
  options.Read("--high", high);
  options.Read("--pitch", pitch);
  options.Read("--size", setup.Width, setup.Height);
  options.Read("--zone", zoneCenter.x, zoneCenter.z, zoneRadius);
  options.Read("--quality", quality);
  const auto scene = options.Word("a scene"), picture = options.Word("the picture to write");
  const auto x = options.Word<float>("X"), y = options.Word<float>("Y");
  options.End();

  auto view = OpenView(setup);
  World world({.Layers = GameLayers()});
  GameCore::Of(world).Setup({});
  AssetBundleLibrary::GetInstance(world).LoadEssentials({});
  StyledContent content(AssetBundleLibrary::GetInstance(world).BundleGameplay()->Content());
  Stage& stage = world.AddService<Stage>(world, *view, content);
  ComponentRegistry registry;
  AddClientComponents(registry);
  world.SetActiveScene(world.AddService<TemplateLibrary>(world, content, registry).LoadSceneNow(scene));

  GameCore::Of(world).BiomeManager->LoadBiome();
  Preferences preferences;
  IAnalytics analytics;
  world.AddService<QualityManager>(content, stage, preferences, Hardware(), analytics)
      .ApplyQualityLevel(quality, false);
  SceneObject& eye = world.Service<TemplateLibrary>().Create("GameplayCamera");
  eye.Get<Camera>()->Background = {0.2f, 0.47f, 0.62f, 1};
  Quat look = Quat::Euler({pitch, 0, 0});
  eye.SetPlace(Vec3{x, 0, y} - look * Vec3{0, 0, high / std::sin(pitch * DegToRad)}, look);
  RedZoneRenderer* zone = nullptr;
  if (zoneRadius > 0) {
    zone = world.Service<TemplateLibrary>().Create("renderers/RedZoneRenderer").Get<RedZoneRenderer>();
    zone->SetupRedZone();
  }
  for (int frame = 0; frame < (zone ? 90 : 3); frame++) {
    if (zone) zone->UpdateRedZone(zoneRadius, zoneCenter);
    world.Advance(1. / 60);
  }
  view->SavePicture(picture);
  stage.Render();
}

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  return Skelder::RunProgram(count, arguments, Skelder::Help, Skelder::Run);
}
