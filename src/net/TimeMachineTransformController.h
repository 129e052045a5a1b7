#pragma once

#include <deque>

#include "core/GameBehaviour.h"

namespace Skelder {

// Remembers where its object was during the last four seconds, so that the server can judge an attack by what
// the attacker saw. It doesn't move the object: callers use the returned position for distances and
// visibility.
class TimeMachineTransformController final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  struct TransformState {
    Vec3 Position;
    Skelder::Tick Tick;
    // `tick` must lie between the ticks of the two states.
    static TransformState Interpolate(const TransformState& from, const TransformState& to,
                                      Skelder::Tick tick);
  };

  // On a client, returns the present position. Goes back at most 12 ticks, unless `forceTick` is set.
  Vec3 PositionAt(Skelder::Tick tick, bool forceTick = false) const;
  // The same for any object. Returns the present position if the object has no history.
  static Vec3 PositionAt(const SceneObject& object, Skelder::Tick tick, bool forceTick = false);

protected:
  void StartCallback() override { SetEnabled(Core().IsServer()); }
  void FixedUpdateLoop() override;

private:
  std::deque<TransformState> _states;  // the oldest first
};

}  // namespace Skelder
