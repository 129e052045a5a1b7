#include "support/PlayersMatch.h"

#include "characters/AttackReceiverController.h"
#include "characters/InertiaController.h"
#include "characters/MovementSyncController.h"
#include "characters/PlayerClearOnDieController.h"
#include "characters/PlayerLatencyController.h"
#include "characters/SlowMovementApplier.h"
#include "characters/VisibilityController.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "input/TeamInputController.h"
#include "match/LandingPositionPlayerController.h"
#include "net/TimeMachineTransformController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

void AddPlayerParts(SceneObject& player) {
  player.SetLayer(Layer::Player);
  player.Add<Collider>().SetCircle(0.5f);
  player.Add<Body>().SetDamping(5);
  player.Add<PlayerLatencyController>();
  player.Add<HealthController>();
  player.Add<MovementController>();
  player.Add<InertiaController>();
  player.Add<SlowMovementApplier>();
  player.Add<VisibilityController>();
  player.Add<AttackReceiverController>();
  player.Add<PlayerClearOnDieController>();
  player.Add<TimeMachineTransformController>();
  player.Add<GameInputController>();
  player.Add<TeamInputController>();
  player.Add<LandingPositionPlayerController>();
  player.Add<Steering>();
  player.Add<GameInventoryController>();
}

PlayersMatch::PlayersMatch(Kind kind, double delaySeconds) : TestMatch(kind) {
  Wire.Weather.DelaySeconds = delaySeconds;
  Define("Player", AddPlayerParts);
  Define("MovementSync", [](SceneObject& object) { object.Add<MovementSyncController>(); });
  Spawn("MovementSync");
}

}  // namespace Skelder
