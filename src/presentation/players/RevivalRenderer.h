#pragma once

#include <algorithm>

#include "presentation/BaseRendererController.h"
#include "presentation/aims/CircleRenderer.h"

namespace Skelder {

// A ring around a knocked-down player. It fills clockwise while the player is being revived.
class RevivalRenderer final : public BaseRenderer {
public:
  void SetRadius(float radius) {
    _ring->SetupCircleSize(radius);
    _filled->SetupCircleSize(radius);
  }
  // From 0 to 1.
  void SetPercent(float progress) {
    _filled->SetEnabled(progress > 0);
    _filled->SetupSector({0, 0, 1}, 360 * std::clamp(progress, 0.f, 1.f));
  }

private:
  Ref<CircleRenderer> _ring, _filled;

public:
  static constexpr auto Fields =
      FieldList(Field("Ring", &RevivalRenderer::_ring), Field("Filled", &RevivalRenderer::_filled));
};

}  // namespace Skelder
