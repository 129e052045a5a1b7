#include "metagame/MetagameLoaderClient.h"

#include "metagame/AccountsAside.h"
#include "metagame/ReplaceAccount.h"
#include "metagame/Routes.h"
#include "protocol/authenticate_player_answer.pb.h"
#include "protocol/config_game_info.pb.h"

namespace Skelder {

// The values that all loaded caches share.
struct MetagameLoaderClient::State {
  State(World& world, Player& player, PlayerPreferences& preferences, Config config, int64_t serverTimestamp)
      : Clock(world.Time, serverTimestamp),
        Config(std::move(config)),
        PlayerCache(&player, Config.LeagueConfig, Config.TrophyRoadConfig),
        InventoryCache(Config.CharacterConfig, &Config.TrophyRoadConfig,
                       MetagameInventoryCache::Device{preferences, world.Effects}),
        ChestCache(Config.ChestConfig, PlayerCache, Clock),
        ShopCache(Config.StoreConfig, preferences),
        ItemCache(Config.ItemConfig) {}

  void Fill(const protos::AuthenticatePlayerAnswer& answer) {
    PlayerCache.UpdateCache(answer.dataplayer());
    InventoryCache.UpdateCache(answer.datainventory());
    ChestCache.UpdateCache(answer.dataplayerchests());
    ItemCache.UpdateCache(answer.dataitems());
    LoadoutCache.UpdateCache(answer.dataloadouts());
  }

  SafeClock Clock;
  MetagameConfigCollection Config;
  MetagamePlayerCache PlayerCache;
  MetagameInventoryCache InventoryCache;
  MetagameChestCache ChestCache;
  MetagameShopCache ShopCache;
  MetagameFriendsCache FriendsCache;
  MetagameItemCache ItemCache;
  MetagameLoadoutCache LoadoutCache;
};

MetagameLoaderClient::MetagameLoaderClient(World& world, Player& player, PlayerPreferences& preferences,
                                           std::unique_ptr<MetagameLoginClient> login,
                                           std::unique_ptr<MetagamePingClient> ping,
                                           std::unique_ptr<IMetagameConfigClient> config,
                                           IAnalytics& analytics)
    : _world(world),
      _player(player),
      _preferences(preferences),
      _login(std::move(login)),
      _ping(std::move(ping)),
      _config(std::move(config)),
      _analytics(analytics) {}
MetagameLoaderClient::~MetagameLoaderClient() = default;

void MetagameLoaderClient::Load(Success success, CodeCallback failure) {
  Fetch(
      [this, success = std::move(success)](const protos::AuthenticatePlayerAnswer& answer, Config config) {
        _state = std::make_shared<State>(_world, _player, _preferences, std::move(config),
                                         static_cast<int64_t>(answer.timestamputc()));
        _state->Fill(answer);
        if (answer.has_dataofferbundle()) _state->ShopCache.UpdateCache(answer.dataofferbundle());
        success(Result(answer));
      },
      std::move(failure));
}

void MetagameLoaderClient::Reload(Success success, CodeCallback failure) {
  if (!_state) return Load(std::move(success), std::move(failure));
  Fetch(
      [this, success = std::move(success)](const protos::AuthenticatePlayerAnswer& answer, Config config) {
        _state->Clock.SetServerTimestamp(static_cast<int64_t>(answer.timestamputc()));
        _state->Config.UpdateConfig(std::move(config));
        _state->Fill(answer);
        success(Result(answer));
      },
      std::move(failure));
}

void MetagameLoaderClient::Fetch(Fetched success, CodeCallback failure) {
  const int attempt = ++_attempt;
  _login->AuthenticatePlayer(
      _player.AccessToken(),
      _lifetime.Bind([this, attempt, success = std::move(success), failure](const auto& answer) {
        if (attempt == _attempt) OnAuthenticated(attempt, answer, success, failure);
      }),
      _lifetime.Bind([this, attempt, failure](const std::string& code) {
        if (attempt != _attempt) return;
        _analytics.AuthenticatePlayerFailed(code);
        if (code == QuentaCodes::NOT_FOUND) _analytics.UserNotFound(_player.PublicId());
        OnFailed(code, failure);
      }));
  if (_ping && _preferences.Region.Get().empty()) _ping->GetRoomsForPing();
}

void MetagameLoaderClient::OnAuthenticated(int attempt, const protos::AuthenticatePlayerAnswer& answer,
                                           const Fetched& success, const CodeCallback& failure) {
  _analytics.AuthenticatedPlayer();
  if (!_player.HasServerAccount() && !answer.token().empty()) {
    // An account that takes the place of a forgotten one has no name yet, so the menu has to ask again.
    if (_player.AccessToken().empty() && answer.code() == QuentaCodes::CREATED)
      _preferences.AlreadyChangedPlayerName = false;
    _player.Save(answer.token(), answer.dataplayer().id());
  }
  _config->GetMetagameConfig(answer.confighash(),
                             _lifetime.Bind([this, attempt, answer, success](Config config) {
                               if (attempt == _attempt) success(answer, std::move(config));
                             }),
                             _lifetime.Bind([this, attempt, failure](const std::string& code) {
                               if (attempt == _attempt) OnFailed(code, failure);
                             }));
}

void MetagameLoaderClient::OnFailed(const std::string& code, const CodeCallback& failure) {
  if (code == QuentaCodes::NOT_FOUND) {
    LogWarning("re-registering player because of " + code);
    AccountsAside(_player).Add(_player.AccessToken());
    ReplaceAccount(_player, "", "");
  } else {
    LogError("<MetagameLoaderClient> unable to authenticate player! code: " + code);
  }
  _analytics.MetagameFailedToConnect();
  failure(code);
}

LoadedMetagame MetagameLoaderClient::Result(const protos::AuthenticatePlayerAnswer& answer) const {
  const auto of = [&](auto& part) { return std::shared_ptr<std::decay_t<decltype(part)>>(_state, &part); };
  return {{of(_state->PlayerCache), of(_state->InventoryCache), of(_state->FriendsCache),
           of(_state->ChestCache), of(_state->ShopCache), of(_state->ItemCache), of(_state->LoadoutCache)},
          of(_state->Config),
          of(_state->Clock),
          {answer.datamatchinfo().matchid(), answer.datamatchinfo().address()}};
}

}  // namespace Skelder
