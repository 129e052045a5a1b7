#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/Lifetime.h"
#include "engine/net/Network.h"
#include "net/TokenSeal.h"

namespace Skelder {

// With what a player enters a match.
struct PlayerCredentials {
  std::string AccessToken;  // secret: never in a log, never in the clear on the wire
  std::string PublicId;
};

// A player's connection to one match. Connected early, it waits with the ready message until the match is
// built on this side (Start).
class GameNetworkClient {
public:
  virtual ~GameNetworkClient();

  Signal<> OnConnectHandler, OnDisconnectHandler;
  // "DisconnectedGameplay" when the connection was lost or given up before the match had finished.
  Signal<const std::string&> OnErrorHandler;

  virtual std::string MatchId() const { return ""; }
  virtual void Connect() = 0;
  // The match is built: the ready message goes out, now or once connected.
  void Start();
  // Forced: reported as an error first.
  void Disconnect(bool forced);
  // Nobody hears of it any more.
  void Stop();

  bool IsConnected() const { return _network.Client.IsConnected(); }
  // The line, in milliseconds and percent
  int32_t RTT() const;
  int32_t Ping() const { return _network.Client.PingMilliseconds(); }
  int32_t PacketLossIn() const { return Loss(_network.Client.QualityIn()); }
  int32_t PacketLossOut() const { return Loss(_network.Client.QualityOut()); }

protected:
  GameNetworkClient(World& world, PlayerCredentials player)
      : _network(Network::Of(world)), _player(std::move(player)) {}
  void Subscribe();
  // Sends the ready message, once, as soon as all that it needs is there.
  void Ready();
  // The token as it travels; none while this can't be made yet.
  virtual std::optional<std::string> SealedToken(const std::string& token) const = 0;

  Network& _network;

private:
  static int32_t Loss(float quality);

  PlayerCredentials _player;
  bool _hasStarted = false;
  bool _hasFinished = false;
  bool _isReady = false;
  std::vector<Connection> _subscriptions;
  Lifetime _lifetime;
};

// A match in this process, whose server runs already.
class GameNetworkClientLocal final : public GameNetworkClient {
public:
  explicit GameNetworkClientLocal(World& world, PlayerCredentials player = {})
      : GameNetworkClient(world, std::move(player)) {}
  std::string MatchId() const override { return "local-match"; }
  void Connect() override;

private:
  std::optional<std::string> SealedToken(const std::string& token) const override { return token; }
};

// A match on a server. `serverKey` is the packaged public key of the match servers.
class GameNetworkClientRemote final : public GameNetworkClient {
public:
  GameNetworkClientRemote(World& world, std::string ip, uint16_t port, std::string matchId,
                          PlayerCredentials player, TokenSeal::Key serverKey);
  std::string MatchId() const override { return _matchId; }
  void Connect() override;

private:
  std::optional<std::string> SealedToken(const std::string& token) const override;

  std::string _ip;
  uint16_t _port;
  std::string _matchId;
  TokenSeal::Key _serverKey;
  std::optional<TokenSeal::Challenge> _challenge;
};

}  // namespace Skelder
