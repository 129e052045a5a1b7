/*
 * Switches a player's bot, body and collider off while it is down and on again when it revives,
 * and removes them when it dies.
 */
#include "characters/PlayerClearOnDieController.h"

#include "bots/brains/PlayerBotController.h"
#include "characters/MovementController.h"
#include "characters/MovementEntityInterpolationController.h"
#include "characters/MovementReconciliationController.h"
#include "engine/World.h"
#include "engine/physics/Collider.h"

namespace Skelder {

// A part that the player doesn't have is skipped, so this also works for players without a bot.
void PlayerClearOnDieController::EnableBehaviours(bool enable) {
  if (auto* bot = Get<PlayerBotController>()) bot->SetEnabled(enable);
  if (auto* body = Get<Body>()) body->SetKind(enable ? BodyKind::Dynamic : BodyKind::Kinematic);
  if (auto* collider = Get<Collider>()) collider->SetTrigger(!enable);
}

void PlayerClearOnDieController::OnDied(SceneObject*) {
  World& world = GetWorld();
  // Both work in their own step callbacks, so disabling the MovementController alone wouldn't stop
  // them.
  world.Destroy(Get<MovementEntityInterpolationController>());
  world.Destroy(Get<MovementReconciliationController>());
  // Disable networked components instead of removing them, because server and clients must have the same
  // ones.
  if (auto* movement = Get<MovementController>()) movement->SetEnabled(false);
  // From here on, others that hold a Ref to the body must expect null.
  world.Destroy(Get<Body>());
  world.Destroy(Get<Collider>());
  world.Destroy(Get<PlayerBotController>());
}

}  // namespace Skelder
