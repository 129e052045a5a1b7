#pragma once

#include "net/GameNetworkBehaviour.h"

namespace Skelder {

struct DoubleDashProperties {
  Ticks TicksDuration;  // between the two dashes
  Vec2 Direction;
  float Speed = 0;
};

// The player dashes twice, the second time in the direction in which it looks then. The server decides the
// second direction.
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
