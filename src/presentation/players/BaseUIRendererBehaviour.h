#pragma once

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Elements.h"
#include "engine/view/Camera.h"

namespace Skelder {

// A panel on the screen that follows a point of the world. All of them lie on one canvas below the screens,
// which comes with the first and goes with the arena. Its owner places it each frame and destroys it.
class BaseUIRendererBehaviour : public BoundComponent {
public:
  // Hidden at first
  template <class T>
  static T& Create(World& world, const std::string& name) {
    return static_cast<T&>(CreatePanel(world, name, TypeName<T>()));
  }

  void SetWorldToScreenPosition(const Camera& camera, Vec3 worldPosition);
  void SetScale(float scale) { GetObject().SetLocalScale({scale, scale, scale}); }
  void SetOpacity(float opacity) { _canvasGroup->Alpha = opacity; }
  void SetVisible(bool visible) { GetObject().SetActive(visible); }
  bool IsVisible() const { return GetObject().IsActive(); }

protected:
  void Bind(Elements&) override {}
  void Bound() override;

private:
  static BaseUIRendererBehaviour& CreatePanel(World& world, const std::string& name, std::string_view type);

  Ref<RectTransform> _rectTransform;
  Ref<AlphaGroup> _canvasGroup;
};

}  // namespace Skelder
