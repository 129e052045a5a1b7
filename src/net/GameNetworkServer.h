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

// The server of one match: lets players in whom the backend has authorised for its room. What becomes of them
// is the referee's to decide.
class GameNetworkServer {
public:
  using Profile = std::shared_ptr<const protos::GetPlayerProfileAnswer>;

  GameNetworkServer(World& world, std::shared_ptr<MatchmakerClientInterface> matchmakerClient,
                    std::shared_ptr<IClusterServerInterface> clusterServer,
                    std::shared_ptr<QuentaRoomRemoteInterface> roomRemote);
  ~GameNetworkServer();

  // The secret half of the key to which clients seal their tokens. Needed for all but a local match.
  std::optional<TokenSeal::Key> SecretKey;

  // False, with a logged reason, when it can't listen. A local one has no socket and serves this process's
  // client.
  bool StartServer(uint16_t port, bool isLocal);
  void StopServer();
  bool IsActive() const { return _started && _network.Server.IsActive(); }

  // Player id, token, team id and connection of each ready message from an authorised player.
  Signal<const std::string&, const std::string&, const std::string&, NetworkConnection&> PlayerReadyHandler;
  // Member ids and team id.
  Signal<const std::vector<std::string>&, const std::string&> OnAuthorizedTeam;

  // Asks the backend for the profile that belongs to a token. Null when there is none; the reason is logged.
  // `playerId` is whom the client claims to be: the backend counts a match for each player once.
  Answer<Profile> RequestPlayerProfile(const std::string& playerId, const std::string& token);
  // The last one fetched for a player; null for one that was made without asking the backend.
  Profile GetPlayerProfileAnswer(const std::string& playerId) const {
    auto known = _playerProfiles.find(playerId);
    return known == _playerProfiles.end() ? nullptr : known->second;
  }

  int32_t ClientsConnected() const { return static_cast<int32_t>(_network.Server.Connections().size()); }
  IClusterServerInterface& GetQuentaClusterInterface() { return *_clusterServer; }
  const std::string& MatchId() const { return _matchId; }
  template <NetworkMessage M>
  void SendToAll(const M& message) {
    _network.Server.SendToAll(message);
  }
  // The client hears it and leaves. It can't ask again over this connection: each question costs the backend
  // a call.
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
  std::map<NetworkConnection*, TokenSeal::Challenge> _challenges;  // of those who may still show a token
  std::vector<Connection> _subscriptions;
  std::shared_ptr<GameNetworkServer*> _self;  // what is awaited may outlive this
};

}  // namespace Skelder
