#include "match/client/MatchFactory.h"

#include "core/DebugOptions.h"
#include "core/GameConfig.h"
#include "services/IAnalytics.h"

namespace Skelder {

std::unique_ptr<ClientMatch> MatchFactory::CreateMultiplayerMatch(
    MatchType type, std::shared_ptr<GameNetworkClientRemote> client) {
  // The team size is a first guess. The referee will say which one the room really has.
  _config->SetGameModeRuleSet(type == MatchType::MultiplayerTeam ? GameMode::Duo : GameMode::Solo);
  auto match = std::make_unique<ClientMatch>(
      _world, Match::Setup{.Type = type, .Config = _config, .Client = client, .Items = Items}, _view,
      Analytics);
  // The search for a match may have connected the client already. It waits until the arena is loaded.
  if (!Network::Of(_world).Client.IsActive()) client->Connect();
  return match;
}

std::unique_ptr<ClientMatch> MatchFactory::CreateLocalMatch(const LocalMatch& match) {
  auto server = std::make_shared<GameNetworkServer>(_world, std::make_shared<MockMatchmakerClient>(),
                                                    std::make_shared<MockClusterServer>(match.Player),
                                                    std::make_shared<MockQuentaRoomRemote>());
  constexpr uint16_t anyPort = 0;
  if (!server->StartServer(anyPort, true)) throw std::runtime_error("the match can't be started");
  auto client = std::make_shared<GameNetworkClientLocal>(_world, PlayerCredentials{"", match.Player.Id});
  if (Analytics) {
    client->OnConnectHandler.ConnectForever([events = Analytics] { events->ConnectedInRoom(); });
    client->OnErrorHandler.ConnectForever([events = Analytics](const std::string& message) {
      events->NetworkClientError(message, "GameplayLocal");
    });
  }
  client->Connect();
  return std::make_unique<ClientMatch>(_world,
                                       Match::Setup{.Type = match.Type,
                                                    .Config = _config,
                                                    .Client = std::move(client),
                                                    .Server = std::move(server),
                                                    .SimulateBots = match.SimulateBots,
                                                    .CheatsEnabled = DebugOptions::Of(_world).CheatsEnabled,
                                                    .IsFirstTutorialMatch = match.IsFirstTutorialMatch,
                                                    .Items = Items},
                                       _view, Analytics);
}

}  // namespace Skelder
