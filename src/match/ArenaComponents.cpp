#include "match/ArenaComponents.h"

#include "engine/Template.h"
#include "engine/navigation/Navigation.h"
#include "match/ArenaNavMesh.h"
#include "match/BiomeController.h"
#include "match/BiomeObjects.h"
#include "match/CollisionTriggerController.h"
#include "match/PathFindingController.h"
#include "match/PhysicsReporter.h"

namespace Skelder {

void RegisterArenaComponents(ComponentRegistry& registry) {
  registry.Add<ArenaNavMesh>();
  registry.Add<BiomeController>();
  registry.Add<BiomeIdentifier>();
  registry.Add<BiomeInjector>();
  registry.Add<Body>();
  registry.Add<Collider>();
  registry.Add<CollisionTriggerController>();
  registry.Add<IceController>();
  registry.Add<LakeController>();
  registry.Add<NavMeshObstacle>();
  registry.Add<PathFindingController>();
  registry.Add<PhysicalFollowTarget>();
  registry.Add<PhysicsReporter>();
}

}  // namespace Skelder
