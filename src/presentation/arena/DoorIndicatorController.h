#pragma once

#include <cmath>

#include "engine/World.h"

namespace Skelder {

// A mark on the ground in front of a door, pointing inside. Only exists if the house hides its door from the
// camera.
class DoorIndicatorController final : public Component {
protected:
  void Start() override {
    const bool isDoorSeen = std::abs(GetObject().Rotation().YawDegrees()) < 90;
    if (isDoorSeen) GetWorld().Destroy(&GetObject());
  }
};

}  // namespace Skelder
