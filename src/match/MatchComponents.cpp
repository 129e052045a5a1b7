#include "match/MatchComponents.h"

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
#include "engine/navigation/Navigation.h"
#include "input/GameInputController.h"
#include "input/TeamInputController.h"
#include "match/ArenaNavMesh.h"
#include "match/BiomeController.h"
#include "match/BiomeObjects.h"
#include "match/CollisionTriggerController.h"
#include "match/LandingPositionPlayerController.h"
#include "match/MatchReferee.h"
#include "match/PathFindingController.h"
#include "match/PhysicsReporter.h"
#include "match/TeamNotificationController.h"
#include "net/NetworkProximityController.h"
#include "net/TimeMachineTransformController.h"
#include "skills/GameInventoryController.h"

namespace Skelder {

void RegisterMatchComponents(ComponentRegistry& registry) {
  registry.Add<ArenaNavMesh>();
  registry.Add<AttackReceiverController>();
  registry.Add<AutoHealController>();
  registry.Add<BiomeController>();
  registry.Add<BiomeIdentifier>();
  registry.Add<BiomeInjector>();
  registry.Add<Body>();
  registry.Add<CameraModifier>();
  registry.Add<Collider>();
  registry.Add<CollisionTriggerController>();
  registry.Add<GameInputController>();
  registry.Add<GameInventoryController>();
  registry.Add<HealthController>();
  registry.Add<IceController>();
  registry.Add<InertiaController>();
  registry.Add<LakeController>();
  registry.Add<LandingPositionPlayerController>();
  registry.Add<MatchReferee>();
  registry.Add<MovementController>();
  registry.Add<MovementSyncController>();
  registry.Add<NavMeshObstacle>();
  registry.Add<NetworkIdentity>();
  registry.Add<NetworkProximityController>();
  registry.Add<PathFindingController>();
  registry.Add<PhysicalFollowTarget>();
  registry.Add<PhysicsReporter>();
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
