#include "metagame/MetagameSyncClient.h"

#include "metagame/ReplaceAccount.h"

namespace Skelder {

using enum MetagameSyncProviderType;

MetagameSyncClient::MetagameSyncClient(MetagameClientQueue& queue,
                                       std::shared_ptr<MetagamePlayerCache> player, ISocialNetwork& network)
    : _playerCache(std::move(player)) {
  _providers[MetagameSyncProviderGameCenter] = std::make_unique<MetagameSyncGameCenterProvider>(queue);
  _providers[MetagameSyncProviderFacebook] = std::make_unique<MetagameSyncFacebookProvider>(queue, network);
  _providers[MetagameSyncProviderGooglePlay] = std::make_unique<MetagameSyncNullProvider>();
  _providers[MetagameSyncProviderNull] = std::make_unique<MetagameSyncNullProvider>();
}

void MetagameSyncClient::Login(MetagameSyncProviderType type, Done success, Done failure, Done cancel) {
  if (!IsLogged(type)) return Get(type).Login(std::move(success), std::move(failure), std::move(cancel));
  if (success) success();
}

bool MetagameSyncClient::IsSynced(MetagameSyncProviderType type) {
  return Get(type).GetLoggedId() == _playerCache->GetSyncProviderId(type);
}

void MetagameSyncClient::GetAccount(MetagameSyncProviderType type, Found success, Done failure, bool forced) {
  if (!IsLogged(type)) {
    if (failure) failure();
  } else if (forced || !IsSynced(type)) {
    Get(type).GetPlayer(std::move(success), [failure](const std::string&) {
      if (failure) failure();
    });
  } else if (success) {
    success({_playerCache->PublicId(), _playerCache->Player->AccessToken(), _playerCache->Name});
  }
}

void MetagameSyncClient::SyncAccount(MetagameSyncProviderType type, SyncOutcome outcome) {
  Get(type).GetPlayer(_lifetime.Bind([this, type, outcome](const PlayerRecoveryInfo& found) {
    if (found.PublicId == _playerCache->PublicId()) {
      _playerCache->SetSyncProviderId(type, Get(type).GetLoggedId());
      if (outcome.Success) outcome.Success(Get(type).GetUserName());
    } else if (found.IsComplete()) {
      if (outcome.Conflict) outcome.Conflict(found);
    } else if (outcome.Failure) {
      outcome.Failure();
    }
  }),
                      _lifetime.Bind([this, type, outcome](const std::string& code) {
                        if (code.find("400") != std::string::npos) {
                          Link(type, outcome);
                        } else if (outcome.Failure) {
                          outcome.Failure();
                        }
                      }));
}

void MetagameSyncClient::Link(MetagameSyncProviderType type, const SyncOutcome& outcome) {
  Get(type).SyncPlayer(_lifetime.Bind([this, type, outcome] {
    _playerCache->SetSyncProviderId(type, Get(type).GetLoggedId());
    if (outcome.SuccessNewLink) outcome.SuccessNewLink(Get(type).GetUserName());
  }),
                       [outcome](const std::string& code) {
                         const bool isTaken = code.find("412") != std::string::npos;
                         if (const Done& next = isTaken ? outcome.AlreadySynced : outcome.Failure) next();
                       });
}

bool MetagameSyncClient::RecoverAccount(const PlayerRecoveryInfo& account) {
  if (!account.IsComplete()) return false;
  ReplaceAccount(*_playerCache->Player, account.AccessToken, account.PublicId);
  return true;
}

}  // namespace Skelder
