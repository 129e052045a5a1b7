#include "net/ServerSpawnController.h"

namespace Skelder {

ServerSpawnController& ServerSpawnController::Of(World& world) {
  auto* controller = world.FindService<ServerSpawnController>();
  return controller ? *controller : world.AddService<ServerSpawnController>(world);
}

void ServerSpawnController::AddObjectSetup(AssetId asset, ObjectSetup setup) {
  if (!_objectsSetup.emplace(asset, std::move(setup)).second)
    throw std::logic_error("asset id " + std::to_string(asset.Value) + " already has a set-up");
}

void ServerSpawnController::SpawnObject(SceneObject& object) {
  SpawnPlayer(object);
  Network::Of(_world).Server.Spawn(object);
}

void ServerSpawnController::SpawnPlayer(SceneObject& object) {
  if (!Network::Of(_world).Server.HasLocalClient()) return;
  auto* identity = object.Get<NetworkIdentity>();
  auto setup = identity ? _objectsSetup.find(identity->AssetId) : _objectsSetup.end();
  if (setup != _objectsSetup.end() && setup->second) setup->second(object);
}

}  // namespace Skelder
