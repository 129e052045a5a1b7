#pragma once

#include <memory>
#include <optional>

#include "core/LoadProgress.h"
#include "engine/Routine.h"
#include "metagame/BackendAddress.h"
#include "metagame/MetagameClientFactory.h"
#include "metagame/MetagameLoaderClient.h"
#include "metagame/NotificationsWrapper.h"
#include "metagame/TeamController.h"
#include "ui/IAppDelegate.h"
#include "ui/SceneWireframe.h"

namespace Skelder {

// One run of the game: behind the loading screen it asks for the player's consent where it must, connects to
// the backend, logs in and loads the player's state; then it opens the first screen, and stays to show what
// becomes of the connection.
//
// Needs the world's Preferences, PlayerPreferences, PlayerPreferencesVolatile, DeviceInfoRetriever,
// HttpClient, CrashlyticsWrapper, Notifications and TemplateLibrary, and what AddDeviceServices adds.
class GameInitializer {
public:
  struct Setup {
    World& Game;
    SceneWireframe& Wireframe;
    IAnalytics& Analytics;
    IAppDelegate& App;
    BackendAddress Backend;
    std::string CacheFolder;
    // Over what is loaded. The loading screen stays until it is there, or longer if it says so.
    std::function<void(const MetagameClientFactory&)> OpenFirstScreen;
  };

  explicit GameInitializer(Setup setup);
  virtual ~GameInitializer();

  // The first screen waits for whatever else `progress` waits for.
  void Initialize(std::shared_ptr<InitializationProgress> progress);
  // A connection that was left alone for long is tested, or given up with all that was loaded over it.
  virtual void OnApplicationPause(bool paused);
  // The player's team, from the first screen on.
  TeamController& GetTeamController() { return *_team; }

protected:
  virtual std::unique_ptr<IMetagameClient> MakeClient();
  virtual std::unique_ptr<MetagameLoaderClient> MakeLoader();
  // Lets the debug panel's buttons change the player's account, once it is loaded.
  virtual void AnswerAccountButtons();
  void Answer(Signal<>& button, std::function<void()> answer) {
    _debugButtons.push_back(button.Connect(std::move(answer)));
  }

  const Setup _setup;
  World& _game;
  Player _account;
  std::unique_ptr<IMetagameClient> _client;
  std::optional<MetagameClientFactory> _clients;  // once loaded

private:
  void Connect();
  void FetchTexts();
  Routine DownloadTexts();
  void StartGame();
  void ListenToClient();
  void AnswerTeamButtons();
  void ResetPlayer();
  void OnConnected();
  void OnDisconnected();
  void Reconnect();
  void ShowConnectionError();
  // A match has a line of its own and goes on without the backend: what is still lost is told when the player
  // has left it.
  bool WaitsForMatch();
  Routine TellAfterMatch();
  void AddCompleted(const char* progressName);

  std::shared_ptr<InitializationProgress> _progress;
  std::optional<MetagameClientQueue> _queue;
  std::unique_ptr<MetagameLoaderClient> _loader;
  std::optional<TeamServerApi> _teamApi;
  std::optional<TeamController> _team;
  std::optional<NotificationsWrapper> _notifications;
  std::vector<Connection> _debugButtons;
  int64_t _backgroundTimestamp = 0;
  bool _isCovered = false;  // not in the background: a store's or a login's own screen is in front
  RoutineHandle _afterMatch, _texts, _textsWait;
  bool _isKicked = false;  // by another device, since the last connection
};

}  // namespace Skelder
