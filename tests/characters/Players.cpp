#include "Players.h"

#include "characters/AttackReceiverController.h"
#include "characters/InertiaController.h"
#include "characters/MovementSyncController.h"
#include "characters/PlayerClearOnDieController.h"
#include "characters/PlayerLatencyController.h"
#include "characters/SlowMovementApplier.h"
#include "characters/VisibilityController.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"

namespace Skelder {

void DefinePlayers(TestMatch& match) {
  match.Define("Player", [](SceneObject& player) {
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
    player.Add<Steering>();
  });
  match.Define("MovementSync", [](SceneObject& object) { object.Add<MovementSyncController>(); });
  match.Spawn("MovementSync");
}

}  // namespace Skelder
