#pragma once

#include "engine/CodeNeeds.h"
#include "engine/Routine.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Elements.h"
#include "engine/view/Camera.h"

namespace Skelder {

// A panel on the screen that follows a point in the arena. All panels are on one canvas below the screens.
// The canvas is created with the first panel and destroyed with the arena. The owner must set the panel's
// position in each frame, and must destroy it.
class BaseUIRendererBehaviour : public BoundComponent {
public:
  // The panel is hidden at first.
  template <ConstantText Name, class T>
  static T& Create(World& world) {
    auto& panel = CreateObject<Name, T>(world.Service<TemplateLibrary>(), &Hud(world));
    panel.SetVisible(false);
    return panel;
  }

  void SetWorldToScreenPosition(Vec3 worldPosition) { _worldPosition = worldPosition; }
  void SetScale(float scale) { GetObject().SetLocalScale({scale, scale, scale}); }
  void SetOpacity(float opacity) { _canvasGroup->Alpha = opacity; }
  void SetVisible(bool visible) { GetObject().SetActive(visible); }
  bool IsVisible() const { return GetObject().IsActive(); }

protected:
  void Bind(Elements&) override {}
  void Bound() override;

private:
  friend class GameplayWorldHUD;
  void Place(const Camera& camera);
  // The canvas of all panels
  static SceneObject& Hud(World& world);

  Vec3 _worldPosition;
  Ref<RectTransform> _rectTransform;
  Ref<AlphaGroup> _canvasGroup;
};

// The canvas of the panels. It moves them after the camera has moved, so that they don't tremble.
class GameplayWorldHUD final : public Component {
protected:
  void Start() override;

private:
  Routine PlacePanels();
};

}  // namespace Skelder
