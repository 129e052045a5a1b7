#pragma once

#include <vector>

#include "engine/view/Renderer.h"
#include "presentation/BaseRendererController.h"

namespace Skelder {

// A thing that players put down. The part of it that obstacles hide is drawn by the ModelEcho in its
// template.
class PlacedRenderer : public BaseRenderer {
protected:
  void StartCallback() override;
};

class BarrelRenderer final : public PlacedRenderer {
public:
  // Shows the object through obstacles.
  void SetXRay(bool enable);
  // At 0, the shadow disappears too.
  void SetOpacity(float opacity);

private:
  const std::vector<Ref<Renderer>>& Surfaces();
  std::vector<Ref<Renderer>> _surfaces;
};

// Changes its opacity smoothly, trembles when it is hit, and breaks in the end.
class DestructibleBoxRenderer final : public PlacedRenderer, public IGameUpdateObserver {
public:
  void SetOpacity(float opacity);
  void OnHit();
  void OnDestroyBox();

protected:
  void UpdateLoop() override;

private:
  float _opacity = 0, _currentOpacity = 0;
};

}  // namespace Skelder
