#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/Lifetime.h"
#include "engine/net/Network.h"
#include "net/TokenSeal.h"

namespace Skelder {

// What a player needs to enter a match.
struct PlayerCredentials {
  std::string AccessToken;  // Secret: never write it to a log or send it unencrypted.
  std::string PublicId;
};

// A player's connection to one match. It can be connected before the match is loaded on this side, and then
// waits for Start.
class GameNetworkClient {
public:
  virtual ~GameNetworkClient();

  Signal<> OnConnectHandler, OnDisconnectHandler;
  // The error is "DisconnectedGameplay" if the connection was lost or closed by force before the match had
  // finished.
  Signal<const std::string&> OnErrorHandler;

  virtual std::string MatchId() const { return ""; }
  virtual void Connect() = 0;
  // The match is loaded on this side: sends the ready message now, or as soon as the client is connected.
  void Start();
  // If `forced`, the end is reported as an error.
  void Disconnect(bool forced);
  // Closes the connection without raising any signal.
  void Stop();

  bool IsConnected() const { return _network.Client.IsConnected(); }
  // The state of the connection, in milliseconds and percent.
  int32_t RTT() const;
  int32_t Ping() const { return _network.Client.PingMilliseconds(); }
  int32_t PacketLossIn() const { return Loss(_network.Client.QualityIn()); }
  int32_t PacketLossOut() const { return Loss(_network.Client.QualityOut()); }

protected:
  GameNetworkClient(World& world, PlayerCredentials player)
      : _network(Network::Of(world)), _player(std::move(player)) {}
  void Subscribe();
  // Sends the ready message once, as soon as everything that it needs is known.
  void Ready();
  // Returns the encrypted token, or nothing if it can't be encrypted yet.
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

// The connection to a match in this process. Its server is already running.
class GameNetworkClientLocal final : public GameNetworkClient {
public:
  explicit GameNetworkClientLocal(World& world, PlayerCredentials player = {})
      : GameNetworkClient(world, std::move(player)) {}
  std::string MatchId() const override { return "local-match"; }
  void Connect() override;

private:
  std::optional<std::string> SealedToken(const std::string& token) const override { return token; }
};

// The connection to a match on a server. `serverKey` is the public key of the match servers, which is part of
// the content.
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
