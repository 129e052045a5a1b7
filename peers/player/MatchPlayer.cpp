#include "MatchPlayer.h"

#include <chrono>
#include <thread>

#include "characters/PlayerController.h"
#include "core/GameCore.h"
#include "core/Layers.h"
#include "engine/rpc/QuentaClient.h"
#include "match/GameObjectFactory.h"
#include "match/MatchComponents.h"
#include "metagame/Routes.h"
#include "protocol/authenticate_player_answer.pb.h"
#include "protocol/authenticate_player_args.pb.h"

namespace Skelder {

PlayerCredentials MatchPlayer::LogIn(const std::string& backend, int port, const std::string& accessToken) {
  MainThreadDispatcher dispatcher;
  QuentaClient client(dispatcher, AssetBundleLibrary::OpenLocalBundle()->Read("ca.crt").value());
  protos::AuthenticatePlayerArgs args;
  args.set_accesstoken(accessToken);
  protos::AuthenticatePlayerAnswer answer;
  std::string problem;
  auto asking = client.NetWorkStateChangedEvent.Connect([&](QuentaNetWorkState state) {
    if (state != QuentaNetWorkState::Connected) {
      problem = "it can't be reached";
      return;
    }
    client.Request(
        std::string(Routes::Authenticate.Name), args.SerializeAsString(), QuentaClient::DefaultTimeout,
        [&](std::string_view payload) {
          answer.ParseFromString(std::string(payload));
          if (answer.dataplayer().id().empty()) problem = "it doesn't know this account: " + answer.code();
          return true;
        },
        [&](const QuentaError& error) { problem = error.Code; });
  });
  client.Connect(backend, port);
  while (problem.empty() && answer.dataplayer().id().empty()) {
    dispatcher.Run();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  if (!problem.empty()) throw std::runtime_error("no login at " + backend + ": " + problem);
  return {answer.token().empty() ? accessToken : answer.token(), answer.dataplayer().id()};
}

MatchPlayer::MatchPlayer(const std::string& host, uint16_t port, const PlayerCredentials& credentials,
                         const std::string& matchId)
    : TheWorld({.Layers = GameLayers(), .IsClient = false}), _match(Join(host, port, credentials, matchId)) {}

std::unique_ptr<ClientMatch> MatchPlayer::Join(const std::string& host, uint16_t port,
                                               const PlayerCredentials& credentials,
                                               const std::string& matchId) {
  RegisterMatchComponents(_components);
  AssetBundleLibrary::GetInstance(TheWorld).LoadEssentials({});
  TheWorld.AddService<TemplateLibrary>(TheWorld, *_content, _components);
  auto client = std::make_shared<GameNetworkClientRemote>(
      TheWorld, host, port, matchId, credentials,
      TokenSeal::ReadKey(_content->Read("match-server.pub").value()));
  client->OnErrorHandler.ConnectForever([this](const std::string& text) { Error = text; });
  return MatchFactory(TheWorld, _config)
      .CreateMultiplayerMatch(MatchType::MultiplayerSolo, std::move(client));
}

void MatchPlayer::Step() {
  TheWorld.Advance(Clock::FixedStepSeconds);
}

size_t MatchPlayer::PlayersInSight() {
  return TheWorld.FindAll<PlayerController>().size();
}

std::string MatchPlayer::Describe() {
  auto* referee = Referee->MatchReferee();
  if (!referee) return "";
  return "Match state " + std::to_string(static_cast<int>(referee->State())) +
         ", players in sight: " + std::to_string(PlayersInSight());
}

}  // namespace Skelder
