#include "core/SmallBehaviours.h"

namespace Skelder {

void OnEnableOnDisable::Run(const BoundAction& action, float delay) {
  if (delay == 0) {
    action();
  } else {
    GetWorld().After(
        delay, [action] { action(); }, this);
  }
}

void SelfDestroyAfterDelayController::Start() {
  GetWorld().After(
      Delay, [this] { GetWorld().Destroy(&GetObject()); }, this);
}

void AutoDestroyerBehavior::StartCallback() {
  if (!UseDelay) GetWorld().Destroy(&GetObject());
}

void AutoDestroyerBehavior::FixedUpdateLoop() {
  if (_ticksCounter++ == TicksDelay && UseDelay) GetWorld().Destroy(&GetObject());
}

}  // namespace Skelder
