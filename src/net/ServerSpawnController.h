#pragma once

#include <functional>
#include <map>

#include "engine/net/Network.h"

namespace Skelder {

// Spawns the match's objects. In a match inside the client, it first adds to each object what a remote client
// would add to its own copy.
class ServerSpawnController {
public:
  // Returns the world's instance.
  static ServerSpawnController& Of(World& world);
  explicit ServerSpawnController(World& world) : _world(world) {}

  using ObjectSetup = std::function<void(SceneObject&)>;
  // A template can have one setup in each match.
  void AddObjectSetup(AssetId asset, ObjectSetup setup);
  void SpawnObject(SceneObject& object);
  // Only runs the setup: a player's object is spawned when it is given to its connection.
  void SpawnPlayer(SceneObject& object);
  void Clear() { _objectsSetup.clear(); }

private:
  World& _world;
  std::map<AssetId, ObjectSetup> _objectsSetup;
};

}  // namespace Skelder
