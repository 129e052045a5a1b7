#include "match/MatchComponents.h"

#include "core/SmallBehaviours.h"
#include "engine/Template.h"
#include "engine/navigation/Navigation.h"
#include "engine/net/ValueText.h"
#include "engine/physics/Collider.h"
#include "match/ArenaNavMesh.h"
#include "match/BiomeController.h"
#include "match/BiomeObjects.h"
#include "match/CollisionTriggerController.h"
#include "match/DebugInputController.h"
#include "match/GrassBiteController.h"
#include "match/LandingController.h"
#include "match/LandingPositionPlayerController.h"
#include "match/MatchRefereeLocal.h"
#include "match/PathFindingController.h"
#include "match/PhysicsReporter.h"
#include "match/PlayerSpectatorController.h"
#include "match/PlayerStatsController.h"
#include "match/RedZoneController.h"
#include "match/TeamNotificationController.h"

namespace Skelder {

void RegisterMatchComponents(ComponentRegistry& registry) {
  RegisterCharacterComponents(registry);
  RegisterInputComponents(registry);
  RegisterNetComponents(registry);
  RegisterInventoryComponents(registry);
  RegisterProjectileComponents(registry);
  RegisterBombComponents(registry);
  RegisterPlacedComponents(registry);
  RegisterSpecialComponents(registry);
  RegisterItemComponents(registry);
  RegisterDropComponents(registry);
  RegisterBotComponents(registry);

  registry.Add<ArenaNavMesh>();
  registry.Add<AutoDestroyerBehavior>();
  registry.Add<BiomeController>();
  registry.Add<BiomeIdentifier>();
  registry.Add<BiomeInjector>();
  registry.Add<Body>();
  registry.Add<Collider>();
  registry.Add<CollisionTriggerController>();
  registry.Add<DebugInputController>();
  registry.Add<GrassBiteController>();
  registry.Add<IceController>();
  registry.Add<LakeController>();
  registry.Add<LandingController>();
  registry.Add<LandingPositionPlayerController>();
  registry.Add<MatchReferee>();
  registry.Add<MatchRefereeLocal>();
  registry.Add<NavMeshObstacle>();
  registry.Add<OnEnableOnDisable>();
  registry.Add<PathFindingController>();
  registry.Add<PhysicalFollowTarget>();
  registry.Add<PhysicsReporter>();
  registry.Add<PlayerSpectatorController>();
  registry.Add<PlayerStatsController>();
  registry.Add<RedZoneController>();
  registry.Add<SelfDestroyAfterDelayController>();
  registry.Add<TeamNotificationController>();

  ShowInLog<MatchStartTimeStruct, MatchState, PlayerGameResultType>();
}

}  // namespace Skelder
