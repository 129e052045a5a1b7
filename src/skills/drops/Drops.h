#pragma once

#include "engine/Math.h"

namespace Skelder {

// Shows an item that lies on the ground.
class IDroppable {
public:
  virtual ~IDroppable() = default;
  // It is another item now.
  virtual void OnChangeSkillProfile() = 0;
  // It falls to its place from there.
  virtual void OnPlayerDrop(Vec3 lastPosition) = 0;
};

}  // namespace Skelder
