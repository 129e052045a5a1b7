#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/net/NetworkBehaviour.h"

namespace Skelder {

// The match's teams, and which of them are alive. The server keeps the backend's team ids and gives each team
// a number of one byte, which the clients know. A weak member belongs to its team, but doesn't keep it alive.
class TeamManager final : public ISyncedObject {
public:
  using TeamId = uint8_t;  // 0 means no team
  using Objects = std::vector<SceneObject*>;

  explicit TeamManager(NetworkBehaviour& owner) : _owner(owner) {}

  // Server only
  void AddPlayer(const std::string& team, NetId player, bool isWeak = false);
  void AddPlayer(TeamId team, NetId player, bool isWeak = false);
  bool RemovePlayer(NetId player);  // returns false if the player had no team
  void SetTeamSize(uint32_t size);
  TeamId GetTeamId(const std::string& team) const;
  Objects GetTeamObjects(const std::string& team) const { return GetTeamObjects(GetTeamId(team), false); }
  const std::vector<NetId>& GetTeamUIds(const std::string& team) const {
    return GetTeamUIds(GetTeamId(team));
  }

  // Server and clients
  uint32_t TeamSize() const { return _teamSize; }
  TeamId GetTeamId(NetId player) const;
  bool HasTeam(NetId player) const { return GetTeamId(player) != 0; }
  // Two players without a team count as team-mates.
  bool IsSameTeam(NetId a, NetId b) const { return GetTeamId(a) == GetTeamId(b); }
  // Returns the members whose objects exist in this process, the strong ones first.
  Objects GetTeamObjects(TeamId team, bool strongOnly) const;
  Objects GetTeamObjects(NetId player, bool strongOnly) const {
    return GetTeamObjects(GetTeamId(player), strongOnly);
  }
  const std::vector<NetId>& GetTeamUIds(TeamId team) const;  // strong members only
  // The number of teams with at least one strong member.
  size_t GetAliveTeamsCount() const { return _strong.size(); }

  bool IsDirty() const override { return _isDirty; }
  void Flush() override { _isDirty = false; }
  void OnSerializeAll(ByteWriter& writer) override;
  void OnSerializeDelta(ByteWriter& writer) override { OnSerializeAll(writer); }
  void OnDeserializeAll(ByteReader& reader) override;
  void OnDeserializeDelta(ByteReader& reader) override { OnDeserializeAll(reader); }

private:
  // The members of each team in the order in which they joined. Teams without members are left out.
  using Members = std::map<TeamId, std::vector<NetId>>;

  NetworkBehaviour& _owner;
  std::map<std::string, TeamId> _teamStringIdToId;
  std::map<NetId, TeamId> _playerNetIdToTeamId;
  Members _strong, _weak;
  int _uniqueCounter = 1;
  uint32_t _teamSize = 1;
  bool _isDirty = false;
};

}  // namespace Skelder
