#pragma once

#include <deque>

#include "core/GameCore.h"

namespace Skelder {

// Remembers where its object was in the last four seconds. For a check the server moves the object back to
// where an attacker saw it, and returns it within the same step.
class TimeMachineTransformController final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  struct TransformState {
    Vec3 Position;
    Skelder::Tick Tick;
    // `tick` lies between those of the two.
    static TransformState Interpolate(const TransformState& from, const TransformState& to,
                                      Skelder::Tick tick);
  };

  // Server. No further back than 12 ticks unless forced.
  void SetStateTransform(Skelder::Tick tick, bool forceTick);
  void ResetStateTransform();

protected:
  void FixedUpdateLoop() override;

private:
  Vec3 PositionAt(Skelder::Tick tick) const;

  std::deque<TransformState> _states;  // oldest first
  std::optional<TransformState> _lastState;
};

}  // namespace Skelder
