#pragma once

#include <string>
#include <vector>

#include "engine/net/Network.h"

namespace Skelder {

// The objects of players in the order in which they joined, each with a player id and a connection. Asking
// for a player that isn't here, or adding one twice, throws.
class PlayersPoolManager {
public:
  explicit PlayersPoolManager(World& world) : _world(world) {}

  // Without a connection, the object waits for its player to come back.
  void AddPlayer(SceneObject& player, const std::string& id, NetworkConnection* connection);
  // Also spawns the object. The client controls it from now on.
  void AddPlayerWithConnection(SceneObject& player, const std::string& id, NetworkConnection* connection);
  bool RemovePlayer(SceneObject& player);
  // A returning player takes over its object through the new connection.
  void ReplaceConnection(const std::string& id, NetworkConnection& connection);

  bool HasPlayerInPool(const std::string& id) const { return FindById(id); }
  bool HasPlayerInPool(const NetworkConnection& connection) const { return FindByConnection(connection); }
  SceneObject* GetPlayerObject(const std::string& id) const { return Need(FindById(id)).Player.Get(); }
  SceneObject* GetPlayerObject(const NetworkConnection& connection) const {
    return Need(FindByConnection(connection)).Player.Get();
  }
  // Returns null if the connection is closed.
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
