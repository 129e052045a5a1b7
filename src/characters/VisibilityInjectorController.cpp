#include "characters/VisibilityInjectorController.h"

#include <algorithm>

#include "characters/VisibilityController.h"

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

void VisibilityInjectorController::OnBiomeEnter(SceneObject& object) {
  auto* visibility = object.Get<VisibilityController>();
  if (!visibility || (_validator && !_validator(object))) return;
  visibility->InjectConfiguration(_configuration);
  std::erase(_hidden, nullptr);
  _hidden.push_back(visibility);
}

void VisibilityInjectorController::OnBiomeExit(SceneObject& object) {
  ForceRemoveConfiguration(object);
}

void VisibilityInjectorController::ForceRemoveConfiguration(SceneObject& object) {
  auto hidden = std::ranges::find(_hidden, object.Get<VisibilityController>());
  if (hidden == _hidden.end() || !*hidden) return;
  (*hidden)->RemoveConfiguration(_configuration.Id);
  _hidden.erase(hidden);
}

void VisibilityInjectorController::OnDestroy() {
  for (const auto& hidden : _hidden)
    if (hidden) hidden->RemoveConfiguration(_configuration.Id);
}

}  // namespace Skelder
