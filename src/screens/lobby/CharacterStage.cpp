#include "screens/lobby/CharacterStage.h"

#include <algorithm>

#include "engine/Template.h"
#include "engine/World.h"
#include "engine/view/Stage.h"
#include "ui/ScreenSettings.h"

namespace Skelder {

CharacterStage& CharacterStage::Make(RawImage& image) {
  constexpr float highest = -500, apart = 100;
  World& world = image.GetWorld();
  std::vector<float> taken;
  for (const auto* other : world.FindAll<CharacterStage>()) taken.push_back(other->_middle.y);
  float height = highest;
  while (std::ranges::count(taken, height)) height -= apart;

  SceneObject& object = world.Create("CharacterStage");
  world.Keep(object);  // a screen can live longer than the scene above which it opens
  auto& camera = object.Add<Skelder::Camera>();
  camera.Background = {0, 0, 0, 0};
  camera.ShowsShadows = camera.ShowsLamps = false;
  camera.FieldOfView = 24;
  auto& stage = object.Add<CharacterStage>();
  stage._image = &image;
  stage._camera = &camera;
  stage._middle = {0, height, 0};
  return stage;
}

SceneObject& CharacterStage::Put(const std::string& name, Vec3 place) {
  SceneObject& object = GetWorld().Service<TemplateLibrary>().Create(name, _middle + place, Quat::Yaw(180));
  GetWorld().Keep(object);
  std::erase_if(_objects, [](const Ref<SceneObject>& known) { return !known; });
  _objects.push_back(&object);
  return object;
}

void CharacterStage::Clear() {
  for (const auto& object : std::exchange(_objects, {})) GetWorld().Destroy(object.Get());
}

void CharacterStage::LookAt(Vec3 place, float height, float degreesDown, float degreesAside) {
  const Quat turn = Quat::Euler({degreesDown, degreesAside, 0});
  const float away = height / 2 / std::tan(_camera->FieldOfView * DegToRad / 2);
  GetObject().SetPlace(_middle + place - turn * Vec3{0, 0, away}, turn);
}

void CharacterStage::OnFrame() {
  if (!_image) return GetWorld().Destroy(&GetObject());
  // Draw no more pixels than the screen shows: without a graphics card, a larger texture takes longer than a
  // frame to make.
  const float scale = std::min(ScreenSettings::Of(GetWorld()).Scale(), 1.f);
  const Vec2 size = _image->Get<RectTransform>()->Size() * scale;
  const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
  const bool isSeen = _image->IsActiveAndEnabled() && width > 0 && height > 0;
  _camera->SetEnabled(isSeen);
  if (!isSeen) return;
  const RenderTexture* target = _camera->Target.get();
  if (target && target->Setup.Width == width && target->Setup.Height == height) return;
  _camera->Target =
      GetWorld().Service<Stage>().ReuseTexture({.Width = width, .Height = height, .Samples = 4});
  _image->Texture = _camera->Target->Id;
}

void CharacterStage::OnDestroy() {
  Clear();
  if (_image) _image->Texture = 0;
  if (_camera) _camera->Target = nullptr;  // the next screen can use it in the same frame
}

}  // namespace Skelder
