#include "characters/AttackReceiverController.h"
#include "characters/AutoHealController.h"
#include "characters/BlowController.h"
#include "characters/HealthController.h"
#include "characters/InertiaController.h"
#include "characters/MainPlayerHolder.h"
#include "characters/MovementController.h"
#include "characters/MovementSyncController.h"
#include "characters/PlayerClearOnDieController.h"
#include "characters/PlayerController.h"
#include "characters/PlayerLatencyController.h"
#include "characters/SelfKnockbackController.h"
#include "characters/Shield.h"
#include "characters/SimpleMovementController.h"
#include "characters/SlowMovementApplier.h"
#include "characters/VisibilityController.h"
#include "characters/VisibilityInjectorController.h"
#include "engine/Template.h"
#include "engine/net/ValueText.h"
#include "match/MatchComponents.h"

namespace Skelder {

void RegisterCharacterComponents(ComponentRegistry& registry) {
  registry.Add<AttackReceiverController>();
  registry.Add<AutoHealController>();
  registry.Add<BlowController>();
  registry.Add<CameraModifier>();
  registry.Add<HealthController>();
  registry.Add<InertiaController>();
  registry.Add<MovementController>();
  registry.Add<MovementSyncController>();
  registry.Add<PlayerClearOnDieController>();
  registry.Add<PlayerController>();
  registry.Add<PlayerLatencyController>();
  registry.Add<SelfKnockbackController>();
  registry.Add<Shield>();
  registry.Add<SimpleMovementController>();
  registry.Add<SlowMovementApplier>();
  registry.Add<VisibilityController>();
  registry.Add<VisibilityInjectorController>();
  ShowInLog<BlastHit, HealthData, ProfileDataStruct, SimpleMovementState>();
}

}  // namespace Skelder
