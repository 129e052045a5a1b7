#include "metagame/MetagameLoginClient.h"

#include <algorithm>

#include "metagame/AccountsAside.h"
#include "metagame/Calls.h"
#include "metagame/SyncPlayer.h"
#include "protocol/authenticate_player_answer.pb.h"
#include "protocol/authenticate_player_args.pb.h"

namespace Skelder {

namespace {

void Write(const SyncPlayer& player, protos::SyncPlayerArgs& args) {
  args.set_id(player.Id);
  args.set_name(player.Name);
  args.set_locale(player.Locale);
  args.set_trophies(static_cast<uint32_t>(std::max(0, player.Trophies)));
  args.set_gold(
      // The player may have less than 0 gold, if an upgrade has cost more than there was.
      static_cast<uint32_t>(std::max(0, player.Gold)));
  args.set_gems(player.Gems);
  args.set_selectedcharid(player.SelectedCharId);
}

using Authenticated = std::function<void(const protos::AuthenticatePlayerAnswer&)>;

// Logs in with the first of these tokens that the backend knows. An empty token makes a new account.
void TryTokens(IMetagameClient& client, std::vector<std::string> tokens, protos::AuthenticatePlayerArgs args,
               const Authenticated& success, const CodeCallback& failure) {
  args.set_accesstoken(tokens.front());
  tokens.erase(tokens.begin());
  Ask(
      client, Routes::Authenticate, args,
      [token = args.accesstoken(), success, failure](protos::AuthenticatePlayerAnswer answer) {
        // An answer without an id belongs to no player. As a success, it would empty the caches and replace
        // the stored account.
        if (answer.dataplayer().id().empty()) return failure("YQV-LIB-INT");
        if (!answer.token().empty()) LogInfo("Registered the player " + answer.dataplayer().id());
        if (answer.token().empty()) answer.set_token(token);
        success(answer);
      },
      [&client, tokens, args, success, failure](const QuentaError& error) {
        if (error.Code != QuentaCodes::NOT_FOUND || tokens.empty()) return failure(error.Code);
        TryTokens(client, tokens, args, success, failure);
      });
}

}  // namespace

void MetagameLoginClient::AuthenticatePlayer(const std::string& accessToken, Authenticated success,
                                             CodeCallback failure) {
  protos::AuthenticatePlayerArgs args;
  const std::string region = _device.GetRegionCode();
  args.set_locale(region.empty() ? "XX" : region);
  std::vector<std::string> tokens;
  if (accessToken == AccountMarkers::ToHandOver) {
    const auto progress = SyncPlayer::Load(_player.Store(), _player.LocalPlayerKey());
    if (progress) Write(*progress, *args.mutable_syncplayer());
    tokens = {""};
  } else {
    if (accessToken.empty()) tokens = AccountsAside(_player).Tokens();
    tokens.push_back(accessToken);
  }
  TryTokens(_client, std::move(tokens), std::move(args), success, failure);
}

}  // namespace Skelder
