#include "presentation/PassingEffect.h"

#include "engine/Template.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/Stage.h"
#include "presentation/ShaderConstants.h"
#include "presentation/WarnOnce.h"

namespace Skelder {

namespace {

class PassingEffect final : public Component, public IFrameObserver {
public:
  void OnFrame() override {
    bool isAlive = false;
    GetObject().EachInChildren<ParticleSystem>(
        [&](ParticleSystem& particles) { isAlive = isAlive || particles.IsAlive(); });
    if (!isAlive) GetWorld().Destroy(&GetObject());
  }
};

}  // namespace

SceneObject* MakeShown(World& world, const std::string& name, SceneObject* parent) {
  auto& templates = world.Service<TemplateLibrary>();
  if (templates.Has(name)) return &templates.Create(name, parent);
  WarnOnce(world, "there is no template objects/" + name + ".json: nothing is shown in its place");
  return nullptr;
}

void PaintWeapon(Renderer& model, const std::string& picture) {
  auto* stage = model.GetWorld().FindService<Stage>();
  if (!stage || picture.empty()) return;
  try {
    model.Own.SetTexture(ShaderConstants::TextureSample, stage->Textures.Get(picture).Id);
  } catch (const ContentError& error) {
    WarnOnce(model.GetWorld(), error.what());
  }
}

SceneObject* ShowPassingEffect(World& world, const std::string& name, Vec3 place, Quat rotation,
                               SceneObject* parent) {
  SceneObject* effect = MakeShown(world, name, parent);
  if (!effect) return nullptr;
  effect->SetPlace(place, rotation);
  effect->Add<PassingEffect>();
  return effect;
}

}  // namespace Skelder
