#pragma once

#include <optional>
#include <string>

#include "metagame/MetagameClientFactory.h"
#include "ui/IAppDelegate.h"
#include "ui/SceneWireframe.h"

namespace Skelder {

// Handles a tap on a social login: logs in, links the account, asks before another account takes its place,
// and shows what went wrong. Each call ends in `completion`.
class AccountLoginManager {
public:
  // Popups are presented on whatever covers all others then.
  AccountLoginManager(IBasicViewControllerFactory& screens, const MetagameClientFactory& clients,
                      IAppDelegate& app, const SceneWireframe& wireframe, Done completion);

  void LogIn(MetagameSyncProviderType type);
  void LogOut(MetagameSyncProviderType type);
  IMetagameSyncProvider& Provider(MetagameSyncProviderType type) { return _accounts->Get(type); }

private:
  void Synchronise(MetagameSyncProviderType type);
  void AskToSwitch(MetagameSyncProviderType type, const PlayerRecoveryInfo& found);
  void ShowError(const std::string& description);
  void ShowAlreadySynced(MetagameSyncProviderType type);
  void Complete();

  IBasicViewControllerFactory& _screens;
  World& _game;
  IAppDelegate& _app;
  const SceneWireframe& _wireframe;
  const std::shared_ptr<MetagamePlayerCache> _playerCache;
  MetagamePlayerClient _playerClient;
  const std::unique_ptr<MetagameSyncClient> _accounts;
  const Done _completion;
  Lifetime _lifetime;
};

// The name that a guest takes over from a social network, or none: too short, or the player has one already.
std::optional<std::string> NameFromSocialUser(const std::string& playerName, std::string userName);

}  // namespace Skelder
