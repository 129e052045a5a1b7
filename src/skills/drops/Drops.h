#pragma once

#include "engine/Math.h"

namespace Skelder {

// Shows an item that lies on the ground.
class IDroppable {
public:
  virtual ~IDroppable() = default;
  // The item has become another one.
  virtual void OnChangeSkillProfile() = 0;
  // The item falls from `lastPosition` to its place.
  virtual void OnPlayerDrop(Vec3 lastPosition) = 0;
};

}  // namespace Skelder
