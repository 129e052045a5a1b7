#include "skills/placed/MatchObstacles.h"

#include <algorithm>

#include "core/CollectionExtensions.h"
#include "core/GameCore.h"
#include "match/GameObjectFactory.h"
#include "net/ServerSpawnController.h"
#include "skills/placed/DestructibleBoxController.h"

namespace Skelder {

void SpawnInitialObstacles(World& world) {
  constexpr size_t barrels = 40;
  GameObjectFactory& objects = *GameCore::Of(world).Match.GameObjectFactory;
  auto& spawner = ServerSpawnController::Of(world);

  SceneObject& crates = objects.Create("DestructiblePoints");
  for (const SceneObject* point : crates.Children()) {
    SceneObject& crate =
        objects.CreateNetworkObject(GameNetworkPrefabType::DestructibleBox, point->Position());
    crate.Get<DestructibleBoxController>()->Setup(point->Forward().Normalized());
    spawner.SpawnObject(crate);
  }
  world.Destroy(&crates);

  SceneObject& points = objects.Create("BarrelPoints");
  std::vector<SceneObject*> places = points.Children();
  CollectionExtensions::Shuffle(places, world.Simulation);
  places.resize(std::min(places.size(), barrels));
  for (const SceneObject* place : places)
    spawner.SpawnObject(
        objects.CreateNetworkObject(GameNetworkPrefabType::BarrelController, place->Position()));
  world.Destroy(&points);
}

}  // namespace Skelder
