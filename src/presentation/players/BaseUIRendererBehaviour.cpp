#include "presentation/players/BaseUIRendererBehaviour.h"

#include "engine/Template.h"
#include "engine/view/Stage.h"

namespace Skelder {

BaseUIRendererBehaviour& BaseUIRendererBehaviour::CreatePanel(World& world, const std::string& name,
                                                              std::string_view type) {
  constexpr const char* rootTag = "GameplayWorldHUD";
  auto& templates = world.Service<TemplateLibrary>();
  std::vector<SceneObject*> roots = world.FindByTag(rootTag);
  SceneObject& root = roots.empty() ? templates.Create("ui/GameplayWorldHUD") : *roots.front();
  SceneObject& panel = templates.Create(name, &root);
  auto* component = panel.Get<BaseUIRendererBehaviour>();
  if (!component) {
    world.Destroy(&panel);
    throw ContentError("objects/" + name + ".json: expected a " + std::string(type));
  }
  component->SetVisible(false);
  return *component;
}

void BaseUIRendererBehaviour::Bound() {
  _rectTransform = &GetObject().GetOrAdd<RectTransform>();
  _canvasGroup = &GetObject().GetOrAdd<AlphaGroup>();
  _canvasGroup->TakesTouches = false;
}

// Positions count from the middle of the canvas, which is as large as the screen.
void BaseUIRendererBehaviour::Place(const Camera& camera) {
  Vec2 screen = camera.PixelSize();
  Vec3 point = camera.WorldToScreen(_worldPosition);
  float scale = CanvasScale(screen.x, screen.y);
  _rectTransform->SetAnchoredPosition({(point.x - screen.x / 2) / scale, (point.y - screen.y / 2) / scale});
}

void GameplayWorldHUD::Start() {
  StartRoutine(PlacePanels());
}

Routine GameplayWorldHUD::PlacePanels() {
  while (true) {
    co_await EndOfFrame();
    const Camera* camera = GetWorld().Service<Stage>().MainCamera();
    if (!camera) continue;
    for (SceneObject* panel : GetObject().Children())
      if (panel->IsActive()) panel->Get<BaseUIRendererBehaviour>()->Place(*camera);
  }
}

}  // namespace Skelder
