#include "net/GameNetworkClient.h"

#include <algorithm>

#include "engine/Numbers.h"
#include "net/MatchMessages.h"

namespace Skelder {

namespace {
const std::string DisconnectedGameplay = "DisconnectedGameplay";
}

GameNetworkClient::~GameNetworkClient() {
  if (!_subscriptions.empty()) Stop();
}

// A handler may destroy this client while it is being called, so the functions below are bound to its
// lifetime.
void GameNetworkClient::Subscribe() {
  NetworkClient& client = _network.Client;
  _subscriptions.clear();
  _subscriptions.push_back(client.OnConnected.Connect([this] {
    Ready();
    OnConnectHandler();
  }));
  _subscriptions.push_back(client.OnClockKnown.Connect([this] { Ready(); }));
  _subscriptions.push_back(client.OnDisconnected.Connect([this] {
    auto tellOfLoss = _lifetime.Bind([this] {
      if (!IsConnected() && !_hasFinished) OnErrorHandler(DisconnectedGameplay);
    });
    OnDisconnectHandler();
    tellOfLoss();
  }));
  _subscriptions.push_back(client.OnError.Connect([this](const std::string& text) {
    auto leave = _lifetime.Bind([this] {
      if (IsConnected()) Disconnect(false);
    });
    OnErrorHandler(text);
    leave();
  }));
  client.Handle<GameMatchFinishedMsg>([this](const GameMatchFinishedMsg&) { _hasFinished = true; });
}

void GameNetworkClient::Start() {
  _hasStarted = true;
  Ready();
}

// Wait until the clocks are synchronised. With the machine's own clock, the server would refuse the player's
// moves.
void GameNetworkClient::Ready() {
  if (!_hasStarted || !IsConnected() || _isReady || !_network.Client.IsClockKnown()) return;
  auto token = SealedToken(_player.AccessToken);
  if (!token) return;
  _isReady = true;
  _network.Client.Send(GameNetworkPlayerReadyMsg{*token, _player.PublicId});
}

void GameNetworkClient::Disconnect(bool forced) {
  auto stop = _lifetime.Bind([this] { Stop(); });
  // After the end of the match, a silent server has just shut down, even if its last message got lost.
  if (forced && !_hasFinished) OnErrorHandler(DisconnectedGameplay);
  stop();
}

void GameNetworkClient::Stop() {
  _subscriptions.clear();
  _network.Client.StopHandling<GameMatchFinishedMsg>();
  _network.Client.StopHandling<GameNetworkChallengeMsg>();
  _network.Client.StopHandling<GameNetworkLayoutMsg>();
  OnConnectHandler.Clear();
  OnDisconnectHandler.Clear();
  OnErrorHandler.Clear();
  _network.Client.Disconnect();
}

int32_t GameNetworkClient::RTT() const {
  return Truncate(static_cast<float>(_network.Client.RoundTripSeconds() * 1000));
}

int32_t GameNetworkClient::Loss(float quality) {
  return Truncate((1 - std::max(0.f, quality)) * 100);
}

void GameNetworkClientLocal::Connect() {
  _network.Client.Disconnect();
  Subscribe();
  _network.Client.ConnectLocal();
}

GameNetworkClientRemote::GameNetworkClientRemote(World& world, std::string ip, uint16_t port,
                                                 std::string matchId, PlayerCredentials player,
                                                 TokenSeal::Key serverKey)
    : GameNetworkClient(world, std::move(player)),
      _ip(std::move(ip)),
      _port(port),
      _matchId(std::move(matchId)),
      _serverKey(serverKey) {
  _network.Client.Disconnect();
}

void GameNetworkClientRemote::Connect() {
  Subscribe();
  OnErrorHandler.ConnectForever([server = _ip + ":" + std::to_string(_port)](const std::string& text) {
    LogWarning("The match on " + server + " ends: " + text);
  });
  const NetworkLayout layout = NetworkLayout::Of(_network.TheWorld);
  _network.Client.Handle<GameNetworkChallengeMsg>([this, layout](const GameNetworkChallengeMsg& message) {
    if (message.Layout != layout.Number()) return _network.Client.Send(GameNetworkLayoutMsg{layout});
    TokenSeal::Challenge challenge{};
    if (message.Challenge.size() != challenge.size()) throw WireError("a challenge of another length");
    std::copy(message.Challenge.begin(), message.Challenge.end(), challenge.begin());
    _challenge = challenge;
    Ready();
  });
  _network.Client.Handle<GameNetworkLayoutMsg>([this, layout](const GameNetworkLayoutMsg& server) {
    LogError("this client would misread the match server: " + Difference(layout, server.Layout));
    _network.Client.OnError("this client and the match server don't fit together");
  });
  _network.Client.Connect(_network.Dial(_ip, _port));
}

std::optional<std::string> GameNetworkClientRemote::SealedToken(const std::string& token) const {
  if (!_challenge) return std::nullopt;
  return TokenSeal::Seal(_serverKey, *_challenge, token);
}

}  // namespace Skelder
