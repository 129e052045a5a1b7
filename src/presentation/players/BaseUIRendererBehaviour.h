#pragma once

#include "engine/Routine.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Elements.h"
#include "engine/view/Camera.h"

namespace Skelder {

// A panel on the screen that follows a point of the world. All of them lie on one canvas below the screens,
// which comes with the first and goes with the arena. Its owner tells each frame where it belongs, and
// destroys it.
class BaseUIRendererBehaviour : public BoundComponent {
public:
  // Hidden at first
  template <class T>
  static T& Create(World& world, const std::string& name) {
    return static_cast<T&>(CreatePanel(world, name, TypeName<T>()));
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
  static BaseUIRendererBehaviour& CreatePanel(World& world, const std::string& name, std::string_view type);

  Vec3 _worldPosition;
  Ref<RectTransform> _rectTransform;
  Ref<AlphaGroup> _canvasGroup;
};

// The canvas of the panels. It places them once the camera has moved, or they would tremble with it.
class GameplayWorldHUD final : public Component {
protected:
  void Start() override;

private:
  Routine PlacePanels();
};

}  // namespace Skelder
