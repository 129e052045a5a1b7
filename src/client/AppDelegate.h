#pragma once

#include <memory>
#include <string>

#include "client/DeviceFolders.h"
#include "client/GameInitializer.h"
#include "engine/Lifetime.h"
#include "engine/Routine.h"

namespace Skelder {

class Client;
class Stroll;

// The game from its first frame to its last: sets up what every run needs, then starts one run after another,
// the first of a new player without the backend.
class AppDelegate final : public IAppDelegate {
public:
  // The player walks with `character`, or with the one that the account has selected.
  AppDelegate(Client& client, BackendAddress backend, std::string character = "");
  ~AppDelegate() override;

  void RestartGame() override;
  void ExitGame() override;

private:
  Routine Begin();
  void StartGame(std::shared_ptr<InitializationProgress> progress);
  void OnApplicationPause(bool paused);
  void OpenFirstScreen(const MetagameCacheCollection& caches);

  Client& _client;
  const BackendAddress _backend;
  const DeviceFolders _folders = DeviceFolders::FromEnvironment();
  const std::string _character;
  std::unique_ptr<GameInitializer> _initializer;
  std::unique_ptr<Stroll> _stroll;
  RoutineHandle _begin;
  Connection _pause;
  Lifetime _lifetime;
};

}  // namespace Skelder
