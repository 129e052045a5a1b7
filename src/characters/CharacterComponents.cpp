#include "characters/CharacterComponents.h"

#include "characters/AttackReceiverController.h"
#include "characters/AutoHealController.h"
#include "characters/HealthController.h"
#include "characters/InertiaController.h"
#include "characters/MainPlayerHolder.h"
#include "characters/MovementController.h"
#include "characters/MovementSyncController.h"
#include "characters/PlayerClearOnDieController.h"
#include "characters/PlayerLatencyController.h"
#include "characters/SelfKnockbackController.h"
#include "characters/Shield.h"
#include "characters/SimpleMovementController.h"
#include "characters/SlowMovementApplier.h"
#include "characters/VisibilityInjectorController.h"
#include "engine/Template.h"
#include "input/GameInputController.h"
#include "input/TeamInputController.h"
#include "match/LandingPositionPlayerController.h"
#include "match/TeamNotificationController.h"
#include "net/NetworkProximityController.h"
#include "net/TimeMachineTransformController.h"
#include "skills/GameInventoryController.h"

namespace Skelder {

void RegisterCharacterComponents(ComponentRegistry& registry) {
  registry.Add<AttackReceiverController>();
  registry.Add<AutoHealController>();
  registry.Add<CameraModifier>();
  registry.Add<GameInputController>();
  registry.Add<GameInventoryController>();
  registry.Add<HealthController>();
  registry.Add<InertiaController>();
  registry.Add<LandingPositionPlayerController>();
  registry.Add<MovementController>();
  registry.Add<MovementSyncController>();
  registry.Add<NetworkIdentity>();
  registry.Add<NetworkProximityController>();
  registry.Add<PlayerClearOnDieController>();
  registry.Add<PlayerController>();
  registry.Add<PlayerLatencyController>();
  registry.Add<SelfKnockbackController>();
  registry.Add<Shield>();
  registry.Add<SimpleMovementController>();
  registry.Add<SlowMovementApplier>();
  registry.Add<TeamInputController>();
  registry.Add<TeamNotificationController>();
  registry.Add<TimeMachineTransformController>();
  registry.Add<VisibilityController>();
  registry.Add<VisibilityInjectorController>();
}

}  // namespace Skelder
