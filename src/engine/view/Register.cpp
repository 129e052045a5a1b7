#include "engine/view/Register.h"

#include "engine/Template.h"
#include "engine/view/Animator.h"
#include "engine/view/Camera.h"
#include "engine/view/Model.h"
#include "engine/view/Renderer.h"

namespace Skelder {

void AddViewComponents(ComponentRegistry& registry) {
  registry.Add<Camera>();
  registry.Add<Light>();
  registry.Add<MeshRenderer>();
  registry.Add<ModelRenderer>();
  registry.Add<Animator>();
}

}  // namespace Skelder
