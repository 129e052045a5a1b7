#pragma once

#include <map>
#include <memory>

#include "metagame/MetagameSyncProvider.h"

namespace Skelder {

// Links the player's account to social networks, so that the player can use it on another device.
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
  // Whether the account is linked to the user who is logged in at the moment.
  bool IsSynced(MetagameSyncProviderType type);

  // Asks for the account that is linked to the social user. Unless `forced` is true, it isn't asked for if it
  // is this account.
  void GetAccount(MetagameSyncProviderType type, Found success, Done failure, bool forced);

  struct SyncOutcome {
    Found Conflict;               // Another account is linked to the social user.
    WithUserName Success;         // The accounts were already linked.
    WithUserName SuccessNewLink;  // The accounts are linked now.
    Done AlreadySynced;           // This account is linked to another social user.
    Done Failure;
  };
  void SyncAccount(MetagameSyncProviderType type, SyncOutcome outcome);

  // The device uses this account from the next start on. Returns false if the account can't log in: then the
  // stored account is kept, because there may be no other way to it.
  bool RecoverAccount(const PlayerRecoveryInfo& account);

private:
  void Link(MetagameSyncProviderType type, const SyncOutcome& outcome);

  const std::shared_ptr<MetagamePlayerCache> _playerCache;
  std::map<MetagameSyncProviderType, std::unique_ptr<IMetagameSyncProvider>> _providers;
  Lifetime _lifetime;
};

}  // namespace Skelder
