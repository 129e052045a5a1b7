#pragma once

#include <functional>
#include <map>

#include "engine/net/Network.h"

namespace Skelder {

// Spawns the match's objects. In a match inside the client each object first gets the set-up that a remote
// client would give its own copy.
class ServerSpawnController {
public:
  // The one of this world.
  static ServerSpawnController& Of(World& world);
  explicit ServerSpawnController(World& world) : _world(world) {}

  using ObjectSetup = std::function<void(SceneObject&)>;
  // One for each template of a match.
  void AddObjectSetup(AssetId asset, ObjectSetup setup);
  void SpawnObject(SceneObject& object);
  // Only the set-up: a player is spawned when it is given to its connection.
  void SpawnPlayer(SceneObject& object);
  void Clear() { _objectsSetup.clear(); }

private:
  World& _world;
  std::map<AssetId, ObjectSetup> _objectsSetup;
};

}  // namespace Skelder
