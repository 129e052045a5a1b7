#include "net/RoomRemote.h"

namespace Skelder {

void QuentaRoomRemote::AuthorizeTeam(const std::vector<std::string>& playerIds, const std::string& teamId) {
  for (const std::string& id : playerIds) _authorizedPlayers[id] = {id, teamId};
  OnAuthorizedTeam(playerIds, teamId);
}

std::optional<AuthorizedPlayerRoom> QuentaRoomRemote::GetPlayerAuthorized(const std::string& playerId) {
  auto found = _authorizedPlayers.find(playerId);
  if (found == _authorizedPlayers.end()) return std::nullopt;
  return found->second;
}

void QuentaRoomRemote::SetMatchId(const std::string& matchId) {
  LogInfo("match id set to " + matchId);
}

}  // namespace Skelder
