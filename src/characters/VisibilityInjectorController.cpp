#include "characters/VisibilityInjectorController.h"

#include "characters/VisibilityController.h"
#include "match/CollisionTriggerController.h"

namespace Skelder {

namespace {
struct HidingPlaceIds {
  int32_t Next = 0;
};
}  // namespace

int32_t VisibilityInjectorController::GetNextId(World& world) {
  auto* ids = world.FindService<HidingPlaceIds>();
  return (ids ? *ids : world.AddService<HidingPlaceIds>()).Next++;
}

void VisibilityInjectorController::StartCallback() {
  GetObject().GetOrAdd<CollisionTriggerController>();
}

void VisibilityInjectorController::OnBiomeEnter(SceneObject& object) {
  auto* visibility = object.Get<VisibilityController>();
  if (visibility && (!_validator || _validator(object))) visibility->InjectConfiguration(_configuration);
}

void VisibilityInjectorController::OnBiomeExit(SceneObject& object) {
  if (!_validator || _validator(object)) ForceRemoveConfiguration(object);
}

void VisibilityInjectorController::ForceRemoveConfiguration(SceneObject& object) {
  if (auto* visibility = object.Get<VisibilityController>())
    visibility->RemoveConfiguration(_configuration.Id);
}

void VisibilityInjectorController::OnDestroy() {
  auto* trigger = Get<CollisionTriggerController>();
  if (!trigger) return;
  for (const auto& inside : trigger->GetAllInsideColliders(AllLayers))
    ForceRemoveConfiguration(inside.CollisionCollider->GetObject());
}

}  // namespace Skelder
