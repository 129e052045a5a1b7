#pragma once

#include "net/GameNetworkBehaviour.h"

namespace Skelder {

struct DoubleDashProperties {
  Ticks TicksDuration;  // between the two
  Vec2 Direction;
  float Speed = 0;
};

// Throws its player forward twice, the second time wherever it then looks. The server decides about that one.
class DoubleDashController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  void Setup(const DoubleDashProperties& properties);

protected:
  void FixedUpdateLoop() override;

private:
  void Dash(Vec2 direction);

  TargetRpc<Vec2> TargetSecondDash{this, "TargetSecondDash", &DoubleDashController::Dash};
  DoubleDashProperties _properties;
  Skelder::Tick _startedTick;
  bool _running = false;
};

}  // namespace Skelder
