#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/net/Network.h"
#include "net/ClusterServer.h"
#include "net/RoomRemote.h"
#include "net/TokenSeal.h"

namespace protos {
class EnterRoomArgs;
class GetPlayerProfileAnswer;
}  // namespace protos

namespace Skelder {

// The server side of one match's connections. Lets in the players that the backend has authorised for its
// room. The referee decides what happens to them then.
class GameNetworkServer {
public:
  using Profile = std::shared_ptr<const protos::GetPlayerProfileAnswer>;

  GameNetworkServer(World& world, std::shared_ptr<MatchmakerClientInterface> matchmakerClient,
                    std::shared_ptr<IClusterServerInterface> clusterServer,
                    std::shared_ptr<QuentaRoomRemoteInterface> roomRemote);
  ~GameNetworkServer();

  // The secret key that decrypts the clients' tokens. Only a local match works without it.
  std::optional<TokenSeal::Key> SecretKey;

  // Returns false and logs the reason if the port can't be opened. A local server has no port and serves the
  // client in this process.
  bool StartServer(uint16_t port, bool isLocal);
  void StopServer();
  bool IsActive() const { return _started && _network.Server.IsActive(); }

  // Raised for each ready message from an authorised player: player id, token, team id and connection.
  Signal<const std::string&, const std::string&, const std::string&, NetworkConnection&> PlayerReadyHandler;
  // The ids of the members, and the team's id.
  Signal<const std::vector<std::string>&, const std::string&> OnAuthorizedTeam;

  // Asks the backend for the profile that belongs to a token. Returns null if there is none, and logs the
  // reason. `playerId` is the player that the client claims to be. The backend counts the match for that
  // player once.
  Answer<Profile> RequestPlayerProfile(const std::string& playerId, const std::string& token);
  // Returns the profile that was last fetched for a player, or null if the profile was made without the
  // backend.
  Profile GetPlayerProfileAnswer(const std::string& playerId) const {
    auto known = _playerProfiles.find(playerId);
    return known == _playerProfiles.end() ? nullptr : known->second;
  }

  int32_t ClientsConnected() const { return static_cast<int32_t>(_network.Server.Connections().size()); }
  IClusterServerInterface& GetQuentaClusterInterface() { return *_clusterServer; }
  const std::string& MatchId() const { return _matchId; }
  // Tells the client that it isn't let in. It can't try again over this connection, because each attempt
  // costs a call to the backend.
  void Refuse(NetworkConnection& connection);

private:
  void OnReady(NetworkConnection& connection, const std::string& id, const std::string& sealedToken);
  static Routine FetchProfile(std::weak_ptr<GameNetworkServer*> server,
                              std::shared_ptr<IClusterServerInterface> cluster, std::string playerId,
                              protos::EnterRoomArgs args, Answer<Profile> answer);

  Network& _network;
  std::shared_ptr<MatchmakerClientInterface> _matchmakerClient;
  std::shared_ptr<IClusterServerInterface> _clusterServer;
  std::shared_ptr<QuentaRoomRemoteInterface> _roomRemote;
  std::string _matchId;
  bool _started = false;
  std::map<std::string, Profile> _playerProfiles;
  // For the connections that haven't sent a token yet
  std::map<NetworkConnection*, TokenSeal::Challenge> _challenges;
  std::vector<Connection> _subscriptions;
  // Lets answers that arrive late see whether this object still exists
  std::shared_ptr<GameNetworkServer*> _self;
};

}  // namespace Skelder
