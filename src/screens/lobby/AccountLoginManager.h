#pragma once

#include <optional>
#include <string>

#include "metagame/MetagameClientFactory.h"
#include "ui/IAppDelegate.h"
#include "ui/SceneWireframe.h"

namespace Skelder {

// Handles a tap on a social login: logs in, links the account, asks before another account replaces the
// present one, and shows errors. Each call ends with `completion`.
class AccountLoginManager {
public:
  // Popups are presented above everything else that is visible.
  AccountLoginManager(IBasicViewControllerFactory& screens, const MetagameClientFactory& clients,
                      IAppDelegate& app, const SceneWireframe& wireframe, Done completion);
  ~AccountLoginManager();

  void LogIn(MetagameSyncProviderType type);
  void LogOut(MetagameSyncProviderType type);
  IMetagameSyncProvider& Provider(MetagameSyncProviderType type) { return _accounts->Get(type); }

private:
  void Synchronise(MetagameSyncProviderType type);
  void AskToSwitch(MetagameSyncProviderType type, const PlayerRecoveryInfo& found);
  // Also ends the login. Otherwise the account would look linked, and be lost with the device.
  void ShowError(MetagameSyncProviderType type, const std::string& description);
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
  // The login that is under way. It ends with the screen.
  std::optional<MetagameSyncProviderType> _unfinished;
  Lifetime _lifetime;
};

// Returns the name that a guest gets from a social network. Returns nothing if it is too short or if the
// player already has a name.
std::optional<std::string> NameFromSocialUser(const std::string& playerName, const std::string& userName);

}  // namespace Skelder
