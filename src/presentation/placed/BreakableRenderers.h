#pragma once

#include <vector>

#include "engine/view/Renderer.h"
#include "presentation/BaseRendererController.h"

namespace Skelder {

class BarrelRenderer final : public BaseRenderer {
public:
  // Whether it shows through what stands in front of it
  void SetXRay(bool enable);
  // 0 also takes its shadow away.
  void SetOpacity(float opacity);

private:
  const std::vector<Ref<Renderer>>& Surfaces();
  std::vector<Ref<Renderer>> _surfaces;
};

// Fades towards its opacity, trembles when it is hit and bursts in the end.
class DestructibleBoxRenderer final : public BaseRenderer, public IGameUpdateObserver {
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
