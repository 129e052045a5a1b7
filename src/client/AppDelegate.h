#pragma once

#include <memory>
#include <string>

#include "client/DeviceFolders.h"
#include "client/GameInitializer.h"
#include "engine/Lifetime.h"
#include "engine/Routine.h"

namespace Skelder {

class Client;
struct CharactersConfigObject;
class Matches;
class Popups;
class ViewControllerFactory;

// Controls the whole game. Creates what lasts from the first frame to the last, and then starts one run after
// another. A new player's first run works without the backend.
class AppDelegate final : public IAppDelegate {
public:
  struct Options {
    std::string Character;  // played instead of the character that the account has selected
    std::string Server;     // HOST:PORT of a match to join
    std::string Reminders;  // the folder for reminders that the desktop shows later; "" for none
  };
  AppDelegate(Client& client, BackendAddress backend, Options options = {});
  ~AppDelegate() override;

  void RestartGame() override;
  void ExitGame() override;
  void SetFrameRate(int framesPerSecond) override;
  void OpenPage(const std::string& address) override;

  // Null before the first screen.
  const ViewControllerFactory* Screens() const { return _screens.get(); }

private:
  void SetupGameQuality();
  Routine Begin();
  void EndRun();
  void StartGame(std::shared_ptr<InitializationProgress> progress);
  void OnApplicationPause(bool paused);
  void MakeScreens(const MetagameClientFactory& clients);
  void ChooseCharacter(const MetagameClientFactory& clients, const CharactersConfigObject& characters);
  Routine Restart();

  Client& _client;
  const BackendAddress _backend;
  const DeviceFolders _folders = DeviceFolders::FromEnvironment();
  const Options _options;
  // Ignores the start of a first run, which doesn't connect to the backend. The events that say how far a
  // connection has come are each sent only once in a player's life.
  IAnalytics _unheard;
  // Each member uses those above it, so their order matters.
  std::unique_ptr<GameInitializer> _initializer;
  std::unique_ptr<Popups> _popups;
  std::unique_ptr<Matches> _matches;
  std::unique_ptr<ViewControllerFactory> _screens;
  std::vector<Connection> _friends;
  RoutineHandle _begin;
  Connection _pause;
};

}  // namespace Skelder
