#include "match/PlayersPoolManager.h"

#include <algorithm>
#include <stdexcept>

#include "net/ServerSpawnController.h"

namespace Skelder {

void PlayersPoolManager::AddPlayer(SceneObject& player, const std::string& id,
                                   NetworkConnection* connection) {
  for (const Entry& entry : _players)
    if (entry.Player == &player || entry.Id == id || (connection && entry.Connection == connection))
      throw std::logic_error("player " + id + " is already in the pool");
  _players.push_back({&player, id, connection});
}

void PlayersPoolManager::AddPlayerWithConnection(SceneObject& player, const std::string& id,
                                                 NetworkConnection* connection) {
  AddPlayer(player, id, connection);
  if (!connection) return ServerSpawnController::Of(_world).SpawnObject(player);
  ServerSpawnController::Of(_world).SpawnPlayer(player);
  Network::Of(_world).Server.SetPlayer(*connection, player);
}

bool PlayersPoolManager::RemovePlayer(SceneObject& player) {
  return std::erase_if(_players, [&](const Entry& entry) { return entry.Player == &player; }) > 0;
}

void PlayersPoolManager::ReplaceConnection(const std::string& id, NetworkConnection& connection) {
  auto& entry = const_cast<Entry&>(Need(FindById(id)));
  if (entry.Player) Network::Of(_world).Server.SetPlayer(connection, *entry.Player);
  entry.Connection = &connection;
}

NetworkConnection* PlayersPoolManager::GetConnectionById(const std::string& id) const {
  NetworkConnection* connection = Need(FindById(id)).Connection.Get();
  return connection && connection->IsOpen() ? connection : nullptr;
}

const PlayersPoolManager::Entry* PlayersPoolManager::FindById(const std::string& id) const {
  auto found =
      std::find_if(_players.begin(), _players.end(), [&](const Entry& entry) { return entry.Id == id; });
  return found == _players.end() ? nullptr : &*found;
}
const PlayersPoolManager::Entry* PlayersPoolManager::FindByConnection(
    const NetworkConnection& connection) const {
  auto found = std::find_if(_players.begin(), _players.end(),
                            [&](const Entry& entry) { return entry.Connection == &connection; });
  return found == _players.end() ? nullptr : &*found;
}
const PlayersPoolManager::Entry& PlayersPoolManager::Need(const Entry* entry) {
  if (!entry) throw std::out_of_range("no such player in the pool");
  return *entry;
}

}  // namespace Skelder
