#include "metagame/MetagameLoginClient.h"

#include <algorithm>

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

}  // namespace

void MetagameLoginClient::AuthenticatePlayer(
    const std::string& accessToken, std::function<void(const protos::AuthenticatePlayerAnswer&)> success,
    CodeCallback failure) {
  protos::AuthenticatePlayerArgs args;
  const std::string region = _device.GetRegionCode();
  args.set_locale(region.empty() ? "XX" : region);
  if (accessToken == AccountMarkers::ToHandOver) {
    const auto progress = SyncPlayer::Load(_player.Store(), _player.LocalPlayerKey());
    if (progress) Write(*progress, *args.mutable_syncplayer());
  } else {
    args.set_accesstoken(accessToken);
  }
  Ask(
      _client, Routes::Authenticate, args,
      [success = std::move(success), failure](const protos::AuthenticatePlayerAnswer& answer) {
        // An answer without an id belongs to no player. As a success, it would empty the caches and replace
        // the stored account.
        if (answer.dataplayer().id().empty()) return failure("YQV-LIB-INT");
        if (!answer.token().empty()) LogInfo("Registered the player " + answer.dataplayer().id());
        success(answer);
      },
      [failure](const QuentaError& error) { failure(error.Code); });
}

}  // namespace Skelder
