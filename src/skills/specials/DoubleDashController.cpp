#include "skills/specials/DoubleDashController.h"

#include "characters/HealthController.h"
#include "characters/MovementController.h"

namespace Skelder {

void DoubleDashController::Setup(const DoubleDashProperties& properties) {
  _properties = properties;
  _startedTick = Tick();
  _running = true;
  Dash(properties.Direction);
}

void DoubleDashController::Dash(Vec2 direction) {
  Get<MovementController>()->AddForce(ToVector3(direction.Normalized()) * _properties.Speed, Tick(),
                                      MovementForceType::Dash);
}

void DoubleDashController::FixedUpdateLoop() {
  if (!IsServer() || !_running) return;
  if (Get<HealthController>()->IsDead()) _running = false;
  if (!_running || Tick() - _startedTick < _properties.TicksDuration) return;
  _running = false;
  Vec2 direction = ToVector2(GetObject().Forward());
  Dash(direction);
  if (!IsClient()) TargetSecondDash(ConnectionToClient(), direction);
}

}  // namespace Skelder
