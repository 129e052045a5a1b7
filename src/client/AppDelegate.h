#pragma once

#include <memory>
#include <string>

#include "client/DeviceFolders.h"
#include "client/GameInitializer.h"
#include "engine/Lifetime.h"
#include "engine/Routine.h"

namespace Skelder {

class Client;
class MatchRounds;
class ViewControllerFactory;

// The game from its first frame to its last: sets up what every run needs, then starts one run after another,
// the first of a new player without the backend.
class AppDelegate final : public IAppDelegate {
public:
  struct Options {
    std::string Character;  // to play with instead of the one that the account has selected
    std::string Server;     // HOST:PORT of a match to join
    std::string Search;     // mode of the matches to search; without it and a server, plays on this device
  };
  AppDelegate(Client& client, BackendAddress backend, Options options = {});
  ~AppDelegate() override;

  void RestartGame() override;
  void ExitGame() override;

  // None before the first screen
  const ViewControllerFactory* Screens() const { return _screens.get(); }
  const MatchRounds* Matches() const { return _matches.get(); }

private:
  void SetupGameQuality();
  Routine Begin();
  void EndRun();
  void StartGame(std::shared_ptr<InitializationProgress> progress);
  void OnApplicationPause(bool paused);
  void OpenFirstScreen(const MetagameClientFactory& clients);
  // An account is made of its progress, for what is played with others.
  Routine LeaveFirstRun();

  Client& _client;
  const BackendAddress _backend;
  const DeviceFolders _folders = DeviceFolders::FromEnvironment();
  const Options _options;
  // Each member uses those above it, so their order matters.
  std::unique_ptr<GameInitializer> _initializer;
  std::unique_ptr<ViewControllerFactory> _screens;
  std::unique_ptr<MatchRounds> _matches;
  RoutineHandle _begin;
  Connection _pause;
  Lifetime _lifetime;
};

}  // namespace Skelder
