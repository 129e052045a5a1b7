#include "presentation/players/BaseUIRendererBehaviour.h"

#include "engine/CodeNeeds.h"
#include "engine/view/Stage.h"

namespace Skelder {

SceneObject& BaseUIRendererBehaviour::Hud(World& world) {
  const std::vector<SceneObject*> huds = world.FindByTag("GameplayWorldHUD");
  return huds.empty() ? CreateObject<"ui/GameplayWorldHUD">(world.Service<TemplateLibrary>()) : *huds.front();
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
