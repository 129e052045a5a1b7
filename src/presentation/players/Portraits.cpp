#include "presentation/players/Portraits.h"

#include "core/CharactersConfigObject.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "engine/canvas/CanvasSystem.h"
#include "engine/view/Stage.h"
#include "presentation/PrepareShaders.h"

namespace Skelder {

namespace {
constexpr int Side = 256, Samples = 4;
constexpr Vec3 Studio{0, 500, 0};  // far above the arena

struct Sitter {
  std::string Model, Icon, Photo;
};
}  // namespace

void Portraits::Take(World& world, const CharactersConfigObject& characters) {
  if (world.FindService<Portraits>()) return;
  auto& portraits = world.AddService<Portraits>();
  world.StartRoutine(TakeEach(world, characters, portraits));
}

Routine Portraits::TakeEach(World& world, const CharactersConfigObject& characters, Portraits& portraits) {
  std::vector<Sitter> sitters;
  // Include characters that aren't released: a server that allows cheats may have them in its matches.
  for (const CharacterObjectData& data : characters.CharacterObjectsData)
    sitters.push_back({data.Char->RendererPrefab, data.Char->charIcon, data.Char->charPhoto});
  for (const auto& guard : characters.NpcObjects)
    sitters.push_back({guard->RendererPrefab, guard->charIcon, guard->charPhoto});

  PrepareShaders(world.Service<Stage>(), {"Star"}, Samples);  // for the dizzy animal on the friends' screen
  auto& templates = world.Service<TemplateLibrary>();
  for (const Sitter& sitter : sitters) {
    Ref<SceneObject> model = &templates.Create(sitter.Model, Studio, Quat::Yaw(160));
    co_await NextFrame();  // wait until it is in its pose
    if (!model) continue;
    SceneObject& eye = world.Create("Photographer");
    auto& camera = eye.Add<Camera>();
    camera.SetEnabled(false);
    camera.FieldOfView = 24;
    camera.Background = {0, 0, 0, 0};
    camera.ShowsShadows = camera.ShowsLamps = false;
    camera.Target = world.Service<Stage>().MakeTexture({.Width = Side, .Height = Side, .Samples = Samples});
    const Vec3 head = Studio + Vec3{0, 1.25f, 0};
    eye.SetPosition(head + Vec3{0, 0.5f, -3.6f});
    eye.SetRotation(Quat::LookRotation(head - eye.Position()));
    camera.RenderNow();
    for (const std::string& name : {sitter.Icon, sitter.Photo})
      world.Service<CanvasSystem>().Library().AddTexture(name, camera.Target->Id, {Side, Side});
    portraits._taken.push_back(camera.Target);
    world.Destroy(&eye);
    world.Destroy(model.Get());
  }
}

}  // namespace Skelder
