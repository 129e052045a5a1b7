#include "match/TeamManager.h"

#include <algorithm>
#include <stdexcept>

namespace Skelder {

namespace {
const std::vector<NetId> Nobody;

void WriteCount(ByteWriter& writer, size_t count) {
  if (count > 255) throw std::length_error("a match has at most 255 teams and members of each kind");
  writer.Byte(static_cast<uint8_t>(count));
}

void WriteId(ByteWriter& writer, NetId id) {
  writer.Int32(static_cast<int32_t>(id));
}
NetId ReadId(ByteReader& reader) {
  return static_cast<NetId>(reader.Int32());
}
}  // namespace

void TeamManager::AddPlayer(const std::string& team, NetId player, bool isWeak) {
  auto [entry, isNew] = _teamStringIdToId.try_emplace(team, static_cast<TeamId>(_uniqueCounter));
  if (isNew && _uniqueCounter++ > 255) throw std::length_error("a match has at most 255 teams");
  AddPlayer(entry->second, player, isWeak);
}

void TeamManager::AddPlayer(TeamId team, NetId player, bool isWeak) {
  auto& members = (isWeak ? _weak : _strong)[team];
  if (std::find(members.begin(), members.end(), player) != members.end()) return;
  members.push_back(player);
  _playerNetIdToTeamId[player] = team;
  _isDirty = true;
}

bool TeamManager::RemovePlayer(NetId player) {
  auto found = _playerNetIdToTeamId.find(player);
  if (found == _playerNetIdToTeamId.end()) return false;
  TeamId team = found->second;
  _playerNetIdToTeamId.erase(found);
  for (Members* members : {&_strong, &_weak}) {
    auto entry = members->find(team);
    if (entry == members->end()) continue;
    std::erase(entry->second, player);
    if (entry->second.empty()) members->erase(entry);
  }
  if (!_strong.contains(team) && !_weak.contains(team))
    std::erase_if(_teamStringIdToId, [team](const auto& entry) { return entry.second == team; });
  _isDirty = true;
  return true;
}

void TeamManager::SetTeamSize(uint32_t size) {
  size = std::max(size, 1u);
  _isDirty |= size != _teamSize;
  _teamSize = size;
}

TeamManager::TeamId TeamManager::GetTeamId(const std::string& team) const {
  auto found = _teamStringIdToId.find(team);
  return found == _teamStringIdToId.end() ? TeamId{0} : found->second;
}

TeamManager::TeamId TeamManager::GetTeamId(NetId player) const {
  auto found = _playerNetIdToTeamId.find(player);
  return found == _playerNetIdToTeamId.end() ? TeamId{0} : found->second;
}

const std::vector<NetId>& TeamManager::GetTeamUIds(TeamId team) const {
  auto found = _strong.find(team);
  return found == _strong.end() ? Nobody : found->second;
}

TeamManager::Objects TeamManager::GetTeamObjects(TeamId team, bool strongOnly) const {
  Objects objects;
  auto add = [&](const std::vector<NetId>& members) {
    for (NetId member : members)
      if (SceneObject* object = _owner.GetNetwork().FindObject(member)) objects.push_back(object);
  };
  add(GetTeamUIds(team));
  if (auto weak = _weak.find(team); !strongOnly && weak != _weak.end()) add(weak->second);
  return objects;
}

void TeamManager::OnSerializeAll(ByteWriter& writer) {
  writer.Byte(static_cast<uint8_t>(_teamSize));
  WriteCount(writer, _playerNetIdToTeamId.size());
  for (auto [player, team] : _playerNetIdToTeamId) {
    WriteId(writer, player);
    writer.Byte(team);
  }
  for (const Members* members : {&_strong, &_weak}) {
    WriteCount(writer, members->size());
    for (const auto& [team, players] : *members) {
      writer.Byte(team);
      WriteCount(writer, players.size());
      for (NetId player : players) WriteId(writer, player);
    }
  }
}

void TeamManager::OnDeserializeAll(ByteReader& reader) {
  _teamSize = reader.Byte();
  _playerNetIdToTeamId.clear();
  for (int count = reader.Byte(); count > 0; count--) {
    NetId player = ReadId(reader);
    _playerNetIdToTeamId[player] = reader.Byte();
  }
  for (Members* members : {&_strong, &_weak}) {
    members->clear();
    for (int teams = reader.Byte(); teams > 0; teams--) {
      auto& players = (*members)[reader.Byte()];
      for (int count = reader.Byte(); count > 0; count--) players.push_back(ReadId(reader));
    }
  }
}

}  // namespace Skelder
