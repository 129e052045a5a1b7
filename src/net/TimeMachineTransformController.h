#pragma once

#include <deque>

#include "core/GameBehaviour.h"

namespace Skelder {

// Remembers where its object was in the last four seconds, so that the server can judge an attack by what the
// attacker saw. Nothing is moved: pass the place on to whoever measures distance or visibility.
class TimeMachineTransformController final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  struct TransformState {
    Vec3 Position;
    Skelder::Tick Tick;
    // `tick` lies between those of the two.
    static TransformState Interpolate(const TransformState& from, const TransformState& to,
                                      Skelder::Tick tick);
  };

  // The present place on a client. No further back than 12 ticks unless forced.
  Vec3 PositionAt(Skelder::Tick tick, bool forceTick = false) const;
  // The same for any object; one without a past stands where it stands.
  static Vec3 PositionAt(const SceneObject& object, Skelder::Tick tick, bool forceTick = false);

protected:
  void StartCallback() override { SetEnabled(Core().IsServer()); }
  void FixedUpdateLoop() override;

private:
  std::deque<TransformState> _states;  // oldest first
};

}  // namespace Skelder
