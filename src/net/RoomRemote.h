#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/Signal.h"
#include "match/MatchRefereeObserver.h"

namespace Skelder {

// A player whom the backend lets into this room, and with which team.
struct AuthorizedPlayerRoom {
  std::string PlayerId, TeamId;
};

// The room that the backend has made for a match server's next match.
class QuentaRoomRemoteInterface {
public:
  virtual ~QuentaRoomRemoteInterface() = default;
  virtual std::optional<AuthorizedPlayerRoom> GetPlayerAuthorized(const std::string& playerId) = 0;
  virtual void SetMatchId(const std::string& matchId) = 0;
  Signal<const std::vector<std::string>&, const std::string&> OnAuthorizedTeam;  // member ids, team id
};

// The dedicated server's: one in the process, for one match after another. The backend fills it.
class QuentaRoomRemote final : public QuentaRoomRemoteInterface, public IMatchRefereeObserver {
public:
  Signal<uint32_t> OnReceiveRoomTeamSize;

  // Calls of the backend, brought to the world's thread. A team must be authorised before its members knock.
  void AuthorizeTeam(const std::vector<std::string>& playerIds, const std::string& teamId);
  void SetTeamSize(uint32_t size) { OnReceiveRoomTeamSize(size); }
  void Forget(const std::string& playerId) { _authorizedPlayers.erase(playerId); }

  std::optional<AuthorizedPlayerRoom> GetPlayerAuthorized(const std::string& playerId) override;
  void SetMatchId(const std::string& matchId) override;

  // Player ids with their teams.
  const std::map<std::string, AuthorizedPlayerRoom>& AuthorizedPlayers() const { return _authorizedPlayers; }
  // Nobody of the last match may walk into the next.
  void ResetState() { _authorizedPlayers.clear(); }
  void OnServerShutdown() override { ResetState(); }

private:
  std::map<std::string, AuthorizedPlayerRoom> _authorizedPlayers;
};

// For a match inside the client: everyone may join.
class MockQuentaRoomRemote final : public QuentaRoomRemoteInterface {
public:
  std::optional<AuthorizedPlayerRoom> GetPlayerAuthorized(const std::string& playerId) override {
    return AuthorizedPlayerRoom{playerId, "MockTeamId"};
  }
  void SetMatchId(const std::string&) override {}
};

// The room's client of the matchmaker; the match server only keeps it.
class MatchmakerClientInterface {
public:
  virtual ~MatchmakerClientInterface() = default;
};
class MockMatchmakerClient final : public MatchmakerClientInterface {};

}  // namespace Skelder
