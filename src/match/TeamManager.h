#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/net/NetworkBehaviour.h"

namespace Skelder {

// Who belongs to which team, and which teams live. The backend's team ids become one byte each; those stay on
// the server, the rest travels with the referee. Weak members fight for a team but don't keep it alive.
class TeamManager final : public ISyncedObject {
public:
  using TeamId = uint8_t;  // 0 is no team
  using Objects = std::vector<SceneObject*>;

  explicit TeamManager(NetworkBehaviour& owner) : _owner(owner) {}

  // Server
  void AddPlayer(const std::string& team, NetId player, bool isWeak = false);
  void AddPlayer(TeamId team, NetId player, bool isWeak = false);
  bool RemovePlayer(NetId player);  // false when it had no team
  void SetTeamSize(uint32_t size);
  TeamId GetTeamId(const std::string& team) const;
  Objects GetTeamObjects(const std::string& team) const { return GetTeamObjects(GetTeamId(team), false); }
  const std::vector<NetId>& GetTeamUIds(const std::string& team) const {
    return GetTeamUIds(GetTeamId(team));
  }

  // Both sides
  uint32_t TeamSize() const { return _teamSize; }
  TeamId GetTeamId(NetId player) const;
  bool HasTeam(NetId player) const { return GetTeamId(player) != 0; }
  // Two that have none are of the same.
  bool IsSameTeam(NetId a, NetId b) const { return GetTeamId(a) == GetTeamId(b); }
  // Those that exist in this process, strong members first.
  Objects GetTeamObjects(TeamId team, bool strongOnly) const;
  Objects GetTeamObjects(NetId player, bool strongOnly) const {
    return GetTeamObjects(GetTeamId(player), strongOnly);
  }
  const std::vector<NetId>& GetTeamUIds(TeamId team) const;  // strong members
  // Teams with a strong member
  size_t GetAliveTeamsCount() const { return _strong.size(); }

  bool IsDirty() const override { return _isDirty; }
  void Flush() override { _isDirty = false; }
  void OnSerializeAll(ByteWriter& writer) override;
  void OnSerializeDelta(ByteWriter& writer) override { OnSerializeAll(writer); }
  void OnDeserializeAll(ByteReader& reader) override;
  void OnDeserializeDelta(ByteReader& reader) override { OnDeserializeAll(reader); }

private:
  // By team, in the order of joining; a team without members has no entry.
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
