#include "engine/view/Register.h"

#include "engine/TemplateCall.h"
#include "engine/view/Animator.h"
#include "engine/view/Camera.h"
#include "engine/view/Model.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/Renderer.h"
#include "engine/view/Ribbon.h"

namespace Skelder {

void AddViewComponents(ComponentRegistry& registry) {
  registry.Add<Camera>();
  registry.Add<Light>();
  registry.Add<MeshRenderer>();
  registry.Add<ModelRenderer>();
  registry.Add<ModelEcho>();
  registry.Add<SpriteRenderer>();
  registry.Add<ParticleSystem>();
  registry.Add<LineRenderer>();
  registry.Add<TrailRenderer>();
  registry.Add<Animator>();
  AddCallOf<ParticleSystem>(registry, "ParticleSystem.Play", [](ParticleSystem& effect) { effect.Play(); });
  AddCallOf<ParticleSystem>(registry, "ParticleSystem.Stop", [](ParticleSystem& effect) { effect.Stop(); });
}

}  // namespace Skelder
