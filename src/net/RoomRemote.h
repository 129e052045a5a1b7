#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/Signal.h"
#include "match/MatchRefereeObserver.h"

namespace Skelder {

// A player that the backend has authorised for this room, and its team.
struct AuthorizedPlayerRoom {
  std::string PlayerId, TeamId;
};

// The room that the backend has created for a match server's next match.
class QuentaRoomRemoteInterface {
public:
  virtual ~QuentaRoomRemoteInterface() = default;
  virtual std::optional<AuthorizedPlayerRoom> GetPlayerAuthorized(const std::string& playerId) = 0;
  virtual void SetMatchId(const std::string& matchId) = 0;
  // The ids of the members, and the team's id
  Signal<const std::vector<std::string>&, const std::string&> OnAuthorizedTeam;
};

// The room of a dedicated server. There is one in the process for all its matches. The backend fills it.
class QuentaRoomRemote final : public QuentaRoomRemoteInterface, public IMatchRefereeObserver {
public:
  Signal<uint32_t> OnReceiveRoomTeamSize;

  // The backend's calls, on the world's thread. A team must be authorised before its members connect.
  void AuthorizeTeam(const std::vector<std::string>& playerIds, const std::string& teamId);
  void SetTeamSize(uint32_t size) { OnReceiveRoomTeamSize(size); }
  void Forget(const std::string& playerId) { _authorizedPlayers.erase(playerId); }

  std::optional<AuthorizedPlayerRoom> GetPlayerAuthorized(const std::string& playerId) override;
  void SetMatchId(const std::string& matchId) override;

  // player ids with their teams
  const std::map<std::string, AuthorizedPlayerRoom>& AuthorizedPlayers() const { return _authorizedPlayers; }
  // Forgets the players of the last match, so that they can't enter the next one.
  void ResetState() { _authorizedPlayers.clear(); }
  void OnServerShutdown() override { ResetState(); }

private:
  std::map<std::string, AuthorizedPlayerRoom> _authorizedPlayers;
};

// For a match inside the client: everybody can join.
class MockQuentaRoomRemote final : public QuentaRoomRemoteInterface {
public:
  std::optional<AuthorizedPlayerRoom> GetPlayerAuthorized(const std::string& playerId) override {
    return AuthorizedPlayerRoom{playerId, "MockTeamId"};
  }
  void SetMatchId(const std::string&) override {}
};

// The room's client of the matchmaker. The match server only stores it.
class MatchmakerClientInterface {
public:
  virtual ~MatchmakerClientInterface() = default;
};
class MockMatchmakerClient final : public MatchmakerClientInterface {};

}  // namespace Skelder
