#include "metagame/MatchmakingClient.h"

#include "core/AssetBundleLibrary.h"
#include "core/PlayerPreferences.h"
#include "engine/HostAndPort.h"
#include "metagame/Calls.h"
#include "protocol/default_answer.pb.h"
#include "protocol/find_match_answer.pb.h"
#include "protocol/find_match_args.pb.h"
#include "services/BuildInfo.h"
#include "services/RemoteConfig.h"

namespace Skelder {

namespace {

constexpr const char* DefaultRegion = "na";
constexpr double LongestSearchSeconds = 20;

}  // namespace

MatchmakingClient::MatchmakingClient(World& world, MetagameClientQueue& queue,
                                     std::shared_ptr<MetagamePlayerCache> player, IMetagamePushClient& client)
    : _world(world),
      _queue(queue),
      _player(std::move(player)),
      _push(Listen(client, Pushes::MatchFound,
                   [this](const protos::FindMatchAnswer& match) { _onFindMatch(match); })) {}

std::string MatchmakingClient::RegionOf(World& world) {
  std::string region = world.Service<RemoteConfig>().Config.RegionOverride;
  if (region.empty()) region = world.Service<PlayerPreferences>().Region;
  return region.empty() ? DefaultRegion : region;
}

void MatchmakingClient::FindMatch(const std::string& gameMode, Success success, CodeCallback failure) {
  // A search ends when a match is found, when it is refused, or when its time is over.
  struct Search {
    Connection Match;
    bool IsOver = false;
    bool End() {
      Match.Disconnect();
      return !std::exchange(IsOver, true);
    }
  };
  const auto search = std::make_shared<Search>();
  const auto fail = [search, failure = std::move(failure)](const std::string& code) {
    if (search->End() && failure) failure(code);
  };
  // The match may be found before the backend has answered the request.
  search->Match = _onFindMatch.Connect([this, search, fail, success = std::move(success)](const auto& match) {
    if (match.code() != QuentaCodes::OK) return fail(match.code());
    NetworkClient client;
    if (!Guarded([&] { client = GetNetworkClient(match); })) return fail(std::string(QuentaCodes::NOT_FOUND));
    if (search->End() && success) success(match, std::move(client));
  });

  protos::FindMatchArgs args;
  args.set_id(_player->PublicId());
  args.set_region(RegionOf(_world));
  args.set_version(BuildInfo::AppVersion(_world));
  args.set_gamemode(gameMode);
  AskForMatch(args, fail);
}

void MatchmakingClient::AskForMatch(const protos::FindMatchArgs& args, CodeCallback fail, bool isRepeated) {
  Ask(_queue, Routes::FindMatch, args, _lifetime.Bind([this, fail](const protos::DefaultAnswer&) {
    _world.After(LongestSearchSeconds, _lifetime.Bind([fail] { fail(std::string(QuentaCodes::NOT_FOUND)); }));
  }),
      _lifetime.Bind([this, args, fail, isRepeated](const QuentaError& error) {
        // A match may already expect the player. The backend leads a player who asks again to the same match.
        if (IsUncertain(error.Code) && !isRepeated) return AskForMatch(args, fail, true);
        fail(error.Code);
      }));
}

MatchmakingClient::NetworkClient MatchmakingClient::GetNetworkClient(const protos::FindMatchAnswer& match) {
  return GetNetworkClient(match.matchid(), match.address());
}

MatchmakingClient::NetworkClient MatchmakingClient::GetNetworkClient(const std::string& matchId,
                                                                     const std::string& address) {
  const HostAndPort server = HostAndPort::Parse(address);
  LogInfo("connecting to game room. host:" + server.Host + " port:" + std::to_string(server.Port));
  const auto key = AssetBundleLibrary::OpenLocalBundle()->Read("match-server.pub");
  if (!key) throw ContentError("match-server.pub: expected the public key of the match servers");
  const PlayerCredentials player{_player->Player ? _player->Player->AccessToken() : "", _player->PublicId()};
  auto client = std::make_shared<GameNetworkClientRemote>(_world, server.Host, server.Port, matchId, player,
                                                          TokenSeal::ReadKey(*key));
  client->Connect();
  return client;
}

}  // namespace Skelder
