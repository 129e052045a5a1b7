#pragma once

#include <map>
#include <memory>

#include "metagame/MetagameSyncProvider.h"

namespace Skelder {

// Links the player's account to social services, so that another device can take it up.
class MetagameSyncClient {
public:
  using Found = IMetagameSyncProvider::Found;
  using WithUserName = std::function<void(const std::string& userName)>;

  MetagameSyncClient(MetagameClientQueue& queue, std::shared_ptr<MetagamePlayerCache> player,
                     ISocialNetwork& network);

  IMetagameSyncProvider& Get(MetagameSyncProviderType type) { return *_providers.at(type); }
  bool IsLogged(MetagameSyncProviderType type) { return Get(type).IsLogged(); }
  void Login(MetagameSyncProviderType type, Done success, Done failure, Done cancel);
  void Logout(MetagameSyncProviderType type) { Get(type).Logout(); }
  // Whether the account is linked to the very user who is logged in.
  bool IsSynced(MetagameSyncProviderType type);

  // The account of the social user; without `forced` not asked for when it is this one anyway.
  void GetAccount(MetagameSyncProviderType type, Found success, Done failure, bool forced);

  struct SyncOutcome {
    Found Conflict;               // another account is linked to the social user
    WithUserName Success;         // it was linked before
    WithUserName SuccessNewLink;  // it is linked now
    Done AlreadySynced;           // this account is linked to someone else
    Done Failure;
  };
  void SyncAccount(MetagameSyncProviderType type, SyncOutcome outcome);

  // The device's account from the next start on. False for one that couldn't log in: the stored one may be
  // the only way to it.
  bool RecoverAccount(const PlayerRecoveryInfo& account);

private:
  void Link(MetagameSyncProviderType type, const SyncOutcome& outcome);

  const std::shared_ptr<MetagamePlayerCache> _playerCache;
  std::map<MetagameSyncProviderType, std::unique_ptr<IMetagameSyncProvider>> _providers;
  Lifetime _lifetime;
};

}  // namespace Skelder
