/*
 * Creates objects that are only for show and copes with missing content by a single warning.
 * MakeShown is the base: MakeSkillModel paints what it returns, and ShowPassingEffect places it
 * and makes it end by itself. Callers must expect null from all three.
 */
#include "presentation/PassingEffect.h"

#include "engine/Template.h"
#include "engine/view/Stage.h"
#include "presentation/ShaderConstants.h"
#include "presentation/WarnOnce.h"
#include "presentation/effects/EffectHelpers.h"
#include "skills/SkillObject.h"

namespace Skelder {

SceneObject* MakeShown(World& world, const std::string& name, SceneObject* parent) {
  auto& templates = world.Service<TemplateLibrary>();
  if (templates.Has(name)) return &templates.Create(name, parent);
  WarnOnce(world, "there is no template objects/" + name + ".json: nothing is shown in its place");
  return nullptr;
}

void PaintWeapon(Renderer& model, const std::string& picture) {
  auto* stage = model.GetWorld().FindService<Stage>();
  if (!stage || picture.empty()) return;
  // A picture that can't be had costs only a warning; the model then keeps the texture it had.
  try {
    model.Own.SetTexture(ShaderConstants::TextureSample, stage->Textures.Get(picture).Id);
  } catch (const ContentError& error) {
    WarnOnce(model.GetWorld(), error.what());
  }
}

SceneObject* MakeSkillModel(const SkillObject& skill, SkillRarity rarity, SceneObject& parent) {
  SceneObject* model = MakeShown(parent.GetWorld(), skill.GetPrefabFromRarity(rarity), &parent);
  // A model can consist of several renderers, and each gets the same picture.
  if (model)
    model->EachInChildren<Renderer>(
        [&](Renderer& surface) { PaintWeapon(surface, skill.GetTextureFromRarity(rarity)); });
  return model;
}

SceneObject* ShowPassingEffect(World& world, const std::string& name, Vec3 place, Quat rotation,
                               SceneObject* parent) {
  SceneObject* effect = MakeShown(world, name, parent);
  if (!effect) return nullptr;
  effect->SetPlace(place, rotation);
  // The effect removes itself later, so a caller mustn't rely on the returned pointer after the
  // particles end.
  auto& end = effect->Add<Destructor>();
  end.Type = DestructionType::Destroy;
  end.DestroyOnParticleSystemEnd = true;
  return effect;
}

}  // namespace Skelder
