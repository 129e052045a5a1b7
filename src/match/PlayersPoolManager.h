#pragma once

#include <string>
#include <vector>

#include "engine/net/Network.h"

namespace Skelder {

// Player objects in the order of joining, each bound to a player id and a connection. A question about what
// is not in the pool, or a second entry for it, is a mistake of the caller and throws.
class PlayersPoolManager {
public:
  explicit PlayersPoolManager(World& world) : _world(world) {}

  // Without a connection it waits for its player to come back.
  void AddPlayer(SceneObject& player, const std::string& id, NetworkConnection* connection);
  // Spawns the object, through which the client acts from now on.
  void AddPlayerWithConnection(SceneObject& player, const std::string& id, NetworkConnection* connection);
  bool RemovePlayer(SceneObject& player);
  // The player has come back over another connection, which takes up its object.
  void ReplaceConnection(const std::string& id, NetworkConnection& connection);

  bool HasPlayerInPool(const std::string& id) const { return FindById(id); }
  bool HasPlayerInPool(const NetworkConnection& connection) const { return FindByConnection(connection); }
  SceneObject* GetPlayerObject(const std::string& id) const { return Need(FindById(id)).Player.Get(); }
  SceneObject* GetPlayerObject(const NetworkConnection& connection) const {
    return Need(FindByConnection(connection)).Player.Get();
  }
  // Null once it is closed.
  NetworkConnection* GetConnectionById(const std::string& id) const;

  struct Entry {
    Ref<SceneObject> Player;
    std::string Id;
    Ref<NetworkConnection> Connection;
  };
  const std::vector<Entry>& GetPlayers() const { return _players; }
  size_t Count() const { return _players.size(); }

private:
  const Entry* FindById(const std::string& id) const;
  const Entry* FindByConnection(const NetworkConnection& connection) const;
  static const Entry& Need(const Entry* entry);

  World& _world;
  std::vector<Entry> _players;
};

}  // namespace Skelder
