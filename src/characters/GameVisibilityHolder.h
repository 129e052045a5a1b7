#pragma once

#include "characters/VisibilityController.h"
#include "net/NetworkBehaviourHolder.h"

namespace Skelder {

// Tells renderers, sounds and screens what the local player can see.
class GameVisibilityHolder final : public NetworkBehaviourHolder<VisibilityController> {
public:
  VisibilityStatus Status(const VisibilityController& target) const {
    return target.IsVisibleBy(Behaviour());
  }
  bool CanSee(const VisibilityController& target) const {
    return Status(target) == VisibilityStatus::Visible;
  }
  bool IsSame(const VisibilityController* target) const { return target && Behaviour() == target; }
};

}  // namespace Skelder
